/** What a new team has nothing of yet says where some is added: whoever has to choose one often hasn't that function. */
export const noneYet = (what: string, where: string) =>
  `还没有${what}，请在工作台的“${where}”中添加，没有权限的请联系管理员`
