import { leaseApi } from '../../../src/api/leaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { Side } from '../../../src/records/billPlan'
import { isGiven, select } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { sides } from '../../model/contractBills'
import { keepsPapers, letsRooms } from '../../model/people'
import { noFacts } from './document/facts'
import { contractText } from './document/text'
import { word } from './document/word'

type Body = Record<string, any>

/** Replaces the documents of a contract, which are a single record. */
const savePapers =
  (side: Side, contractId: string) =>
  ({ revision: _, ...papers }: Body, w: World) => {
    const { id } = w.need(sides[side].kind, papers[contractId])
    w.put(sides[side].kind, id, { attachFormList: [papers] })
  }
serveTo(keepsPapers, leaseApi, {
  saveRentAgreementAttach: savePapers('lease', 'fkAgreementId'),
  saveRentContractAttach: savePapers('owner', 'fkContractId'),
})

/** The templates by their codes, with the field in which a company keeps its own one. */
const templates: Record<number, { side: Side; name: string; field: string; answer: string }> = {
  1: { side: 'lease', name: '出租合约模板', field: 'czTem', answer: 'agreementTem' },
  2: { side: 'owner', name: '业主合约模板', field: 'wtTem', answer: 'contractTem' },
}
const templateOf = (code: unknown) => templates[Number(code)] ?? refuse('请选择合约类型')

serveTo(letsRooms, workOvertimeApi, {
  getTemByCompany: (_, w) =>
    select('RentCompany', { type: 1, status: 1 }, w).map(
      ({ id: companyId, name: companyName, wtTem = '', czTem = '' }) => ({ companyId, companyName, wtTem, czTem }),
    ),
  /** The built-in template: a contract without data. */
  getTemplate({ type }, w) {
    const { side, name, answer } = templateOf(type)
    const path = w.files.saveDocument(name, { '.docx': word(contractText(side, noFacts)) })
    return { [answer]: `/files/${path}.docx` }
  },
  /** `path` is that of the stored upload. */
  uploadTemplate({ source, fkCompanyId, path }, w) {
    if (!isGiven(path)) refuse('没有收到文件')
    w.put('RentCompany', fkCompanyId, { [templateOf(source).field]: path })
  },
})
