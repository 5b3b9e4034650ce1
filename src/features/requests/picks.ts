import type { Answer } from '@/api/endpoints'
import type { Subject } from '@/components/threeList/subject'
import type { BillLine, PayeeAccount } from '@/records/otherBill'
import { emptyAccount } from '@/records/payee'
import { usePage } from '@/shell/page'

/** The fields that a bill stores of its subject and the one above that. */
const subjectFields = ({ id, name, type, parentId, parentName }: Subject, fkFeeItemType = type) => ({
  fkFeeItemId: id,
  fkFeeItemName: name,
  fkFeeItemIdOne: parentId,
  fkFeeItemNameOne: parentName,
  fkFeeItemIdTwo: id,
  fkFeeItemNameTwo: name,
  fkFeeItemType,
})

export const noSubject = subjectFields({ id: '', name: '', type: 0, parentId: '', parentName: '' })

const choices = {
  Company: ['/pagesB/select/selectSonCompany', 'selectCompanyResult', { state: 1, title: '选择公司' }],
  Account: ['/pagesB/select/selectMoneyAccount', 'selectAccountResult', { state: 1 }],
  Project: ['/pagesB/select/selectProject', 'selectProjectResult', { state: 1 }],
} as const

/** Opens selection pages, and stores the choice in a bill, a line or a payment. */
export function usePicks() {
  const { open } = usePage()
  return {
    /** `pick(form, 'Company')` fills `fkCompanyId` and `fkCompanyName`; `then` does what follows from it. */
    pick(record: object, what: keyof typeof choices, query: object = {}, then = () => {}) {
      const [page, result, own] = choices[what]
      function take({ id, name }: { id: string; name: string }) {
        Object.assign(record, { [`fk${what}Id`]: id, [`fk${what}Name`]: name })
        then()
      }
      open(page, { ...own, ...query }, { [result]: take })
    },

    pickSubject: (line: BillLine, query: object, type?: number) =>
      open('/pagesB/select/selectCourse', query, {
        getCourseReuslt: (subject) => Object.assign(line, subjectFields(subject, type)),
      }),

    /** `lastAccount` loads the account of the counterpart's last bill; `use` converts it for the line. */
    pickPerson: (
      line: BillLine,
      title: string,
      lastAccount: (id: string) => Promise<Answer<PayeeAccount | null>>,
      use: (account: PayeeAccount) => object,
    ) =>
      open(
        '/pagesB/select/selectPeople',
        { title, type: 4 },
        {
          async selectUnitResult({ objPersonId, objPersonName, objPersonType }) {
            // an account that was typed before the first choice stays
            const isOther = line.objPersonId && line.objPersonId !== objPersonId
            Object.assign(line, { objPersonId, objPersonName, objPersonType }, isOther && emptyAccount)
            const shown = () => JSON.stringify([line.objPersonId, accountTexts(line)])
            const before = shown()
            const { code, data } = await lastAccount(objPersonId).catch(() => ({ code: 0, data: null }))
            // the user may have chosen another person or typed an account meanwhile
            if (Number(code) === 200 && data && shown() === before) Object.assign(line, use(data))
          },
        },
      ),
  }
}

export const accountTexts = ({ objPersonAccountMemo, objPersonAccountName, objPersonAccountNo }: PayeeAccount) => ({
  objPersonAccountMemo: objPersonAccountMemo ?? '',
  objPersonAccountName: objPersonAccountName ?? '',
  objPersonAccountNo: objPersonAccountNo ?? '',
})

const accountKinds: Record<number, string> = { 1: '银行卡', 2: '支付宝', 3: '微信', 4: '其他' }

/** The kind of an account with its name; empty if it is unknown. */
export const accountKind = ({ objPersonAccountType: type }: PayeeAccount) =>
  type ? { objPersonAccountType: type, objPersonAccountNameType: accountKinds[type] } : {}
