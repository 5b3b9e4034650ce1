/** A field of a member's file. The service says which fields there are, and whether the member may change them. */
export interface PersonInfoItem {
  code: string
  name: string
  typeDesc: 'img' | 'select' | 'input' | 'date' | 'editor' | (string & {})
  /** several pictures come as a list whose first element is their paths, and go back as those paths alone */
  val?: string | number | string[] | null
  valDesc?: string
  flagEdit?: boolean | number
}

export interface PersonInfoGroup {
  itemName: string
  dataList: PersonInfoItem[]
}

export interface Choice {
  name: string
  val: string | number
}

const numberedChoices = (names: string, from: number): Choice[] =>
  names.split(' ').map((name, index) => ({ name, val: index + from }))
const namedChoices = (names: string): Choice[] => names.split(' ').map((name) => ({ name, val: name }))

/** The options of fields of the type `select`. */
export const choices: Record<string, Choice[]> = {
  sex: numberedChoices('女 男 未设置', 0),
  documentType: numberedChoices(
    '居民身份证 护照 港澳居民来往内地通行证 台湾居民来往大陆通行证 外国人永久居留身份证 其他',
    1,
  ),
  politic: numberedChoices('中共党员 中共预备党员 共青团员 民主党派 无党派人士 群众', 1),
  marriage: numberedChoices('未婚 已婚 离异 丧偶', 1),
  education: namedChoices('小学 初中 高中 中专 大专 本科 硕士 博士 其他'),
  nation: namedChoices(
    '汉族 壮族 回族 满族 维吾尔族 苗族 彝族 土家族 藏族 蒙古族 侗族 布依族 瑶族 白族 朝鲜族 哈尼族 黎族 哈萨克族 傣族 ' +
      '畲族 傈僳族 东乡族 仡佬族 拉祜族 佤族 水族 纳西族 羌族 土族 仫佬族 锡伯族 柯尔克孜族 景颇族 达斡尔族 撒拉族 布朗族 ' +
      '毛南族 塔吉克族 普米族 阿昌族 怒族 鄂温克族 京族 基诺族 德昂族 保安族 俄罗斯族 裕固族 乌孜别克族 门巴族 鄂伦春族 ' +
      '独龙族 赫哲族 高山族 珞巴族 塔塔尔族',
  ),
}
