/** The text of an empty selection list, which says where to add records. Users often lack that function themselves. */
export const noneYet = (what: string, where: string) =>
  `还没有${what}，请在工作台的“${where}”中添加，没有权限的请联系管理员`
