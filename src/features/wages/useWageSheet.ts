import { computed, reactive, ref } from 'vue'
import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { useKeptInput } from '@/blocks/useKeptInput'
import type { Company } from '@/components/selectCompany/company'
import type { RentWageBill, RentWageBillEmp } from '@/records/wage'
import { withLoading, toast } from '@/shell/feedback'
import { usePage } from '@/shell/page'
import { successfulAnswer } from '@/utils/successfulAnswer'

/**
 * The sheet of a company and month while it is edited: its lines, and people who were chosen and get a line once their
 * amounts are entered. Without an initial month, it is loaded when one is chosen.
 */
export function useWageSheet({ month = '', noMonth }: { month?: string; noMonth: string }) {
  const { query: link, open, offer, back, below } = usePage()
  const asked = reactive({
    pageNo: 1,
    pageSize: 30,
    status: 1,
    yearMonthVal: month,
    fkCompanyId: '',
    fkCompanyName: '',
  })
  const sheet = ref<RentWageBill>()
  const newcomers = ref<RentWageBillEmp[]>([])

  let turn = 0
  /** Takes over a loaded sheet. After a failure the month has to be chosen again. */
  async function take(request: Promise<Answer<RentWageBill>>) {
    const current = ++turn
    const answer = await successfulAnswer(withLoading('加载中', request))
    if (current !== turn) return
    sheet.value = answer?.data
    if (answer?.data?.empList) return answer.data
    asked.yearMonthVal = ''
    newcomers.value = []
  }
  /** The id of the current sheet, since a month may have several. */
  const fkWageBillId = () => sheet.value?.id
  const read = () => take(leaseBaseApi.getDetailRentWageBillByYearMonth({ ...asked, fkWageBillId: fkWageBillId() }))

  function setCompany({ id, name }: Pick<Company, 'id' | 'name'>) {
    Object.assign(asked, { fkCompanyId: id, fkCompanyName: name })
  }
  const typed = useKeptInput(() => ({ asked, newcomers: newcomers.value }))
  async function begin() {
    if (typed?.asked) {
      Object.assign(asked, typed.asked)
      newcomers.value = typed.newcomers ?? []
      if (asked.yearMonthVal) await read()
      return
    }
    if (link.id) {
      const found = await take(leaseBaseApi.getDetailRentWageBill({ reqId: link.id }))
      const { fkCompanyId, fkCompanyName, yearMonthVal } = found ?? {}
      if (found) Object.assign(asked, { fkCompanyId, fkCompanyName, yearMonthVal })
      return
    }
    const companies = await successfulAnswer(leaseApi.listFiliale<Company[]>({ pageNo: 1, pageSize: 2000, type: 1 }))
    if (!companies) return
    if (companies.data?.[0]) setCompany(companies.data[0])
    if (asked.yearMonthVal) await read()
  }
  void begin()

  offer({
    initData: read,
    selectCompanyResult(company: Company) {
      setCompany(company)
      if (asked.yearMonthVal) void read()
    },
  })

  /** Whether a month is chosen. If not, tells the user to choose one. */
  const hasMonth = () => Boolean(asked.yearMonthVal) || (toast(noMonth), false)

  return {
    asked,
    sheet,
    lines: computed(() => sheet.value?.empList ?? []),
    newcomers,
    read,
    /** a submitted sheet is read-only */
    closed: computed(() => [2, 3, 5].includes(Number(sheet.value?.status))),
    pickCompany: () => open('/pagesB/select/selectSonCompany', { state: 1, title: '选择公司' }),
    setMonth(chosen: string) {
      asked.yearMonthVal = chosen
      void read()
    },
    /** Opens the choice of people who worked there in that month, with those chosen before. */
    pick(before: RentWageBillEmp[], empTag: number | undefined, chosen: (people: RentWageBillEmp[]) => void) {
      if (!hasMonth()) return
      const { fkCompanyId, yearMonthVal } = asked
      const query = { fkCompanyId, yearMonthVal, str: before, ...(empTag && { empTag }) }
      open('/pagesC/select/selectMultipleEmp', query, {
        selectInnerEmpResult: (rows) =>
          chosen(rows.map(({ id, ...row }) => ({ ...row, objPersonId: id, objPersonName: row.name }))),
      })
    },
    /** Opens the form for a person's line. */
    enter(path: string, line: RentWageBillEmp) {
      if (!hasMonth()) return
      const { yearMonthVal, fkCompanyId, fkCompanyName } = asked
      const whose = { yearMonthVal, fkCompanyId, fkCompanyName, objPersonType: line.objPersonType ?? 7 }
      open(path, { str: { ...line, ...whose, fkWageBillId: fkWageBillId() } })
    },
    /**
     * Returns to the page that shows the sheet in its new state. Skips the detail page of a sheet that was deleted or
     * submitted again.
     */
    leave(status?: number) {
      const fromDetail = link.title === '修改'
      const pages = fromDetail && (!status || Number(sheet.value?.status) === 4) ? 2 : 1
      if (status) below('savedAs', { status }, pages)
      back(pages, 'initData')
    },
  }
}
