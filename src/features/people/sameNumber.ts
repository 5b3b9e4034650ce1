import type { Answer } from '@/api/endpoints'
import { successfulAnswer } from '@/utils/successfulAnswer'

interface Known {
  name?: string
  tel?: string
  /** the responsible member */
  fkEnterpriseEmpName?: string
}

/** The confirming question before adding a person, which first names existing ones with the same number. */
export async function sameNumberQuestion(
  tel: string | undefined,
  list: (tel: string) => Promise<Answer<Known[]>>,
  question: string,
): Promise<string> {
  const found = tel ? await successfulAnswer(list(tel)) : undefined
  const there = found?.data?.filter((one) => one.tel === tel) ?? []
  if (!there.length) return question
  const names = there.map(({ name, fkEnterpriseEmpName: by }) => `“${name}”${by ? `（${by}维护）` : ''}`)
  return `${tel}已登记为${names.join('、')}，仍要添加?`
}
