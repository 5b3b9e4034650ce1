import type { Answer } from '@/api/endpoints'
import { succeeded } from '@/utils/succeeded'

interface Known {
  name?: string
  tel?: string
  /** who looks after them */
  fkEnterpriseEmpName?: string
}

/** The question before somebody is added, which first names those who are there already with their number. */
export async function sameNumber(
  tel: string | undefined,
  list: (tel: string) => Promise<Answer<Known[]>>,
  question: string,
): Promise<string> {
  const found = tel ? await succeeded(list(tel)) : undefined
  const there = found?.data?.filter((one) => one.tel === tel) ?? []
  if (!there.length) return question
  const names = there.map(({ name, fkEnterpriseEmpName: by }) => `“${name}”${by ? `（${by}维护）` : ''}`)
  return `${tel}已登记为${names.join('、')}，仍要添加?`
}
