/*
 * Describes three kinds of entries as plain data, so that the same code can label, check, list and
 * save them through the one `Showcase` shape. Each constant joins its texts, its field names and
 * its four requests.
 */
import type { Answer } from '@/api/endpoints'
import { enterpriseApi } from '@/api/enterpriseApi'
import type { ShowcaseEntry } from '@/records/showcase'

type Send = (body: object) => Promise<Answer>

/** A kind of entry with which a team presents itself. */
export interface Showcase {
  noun: string
  name: 'cultureName' | 'picName' | 'fkProductName'
  /** has a description */
  described?: boolean
  pictures?: { field: 'picPath' | 'productImg'; title: string; most: number }
  /**
   * Returns the message for a required value that is missing or empty, or `false` if the entry
   * passes.
   */
  fault: (entry: ShowcaseEntry) => string | false
  list: Send
  add: Send
  update: Send
  remove: Send
}

export const culture: Showcase = {
  noun: '文化',
  name: 'cultureName',
  described: true,
  fault: ({ cultureName }) => !cultureName && '请输入文化名称',
  list: enterpriseApi.listCulture,
  add: enterpriseApi.addCulture,
  update: enterpriseApi.updateCulture,
  remove: enterpriseApi.deleteCulture,
}
export const picture: Showcase = {
  noun: '图片',
  name: 'picName',
  pictures: { field: 'picPath', title: '上传图片', most: 1 },
  // Here the picture itself is required, while a missing `picName` goes through.
  fault: ({ picPath }) => !picPath && '请上传图片',
  list: enterpriseApi.listPicture,
  add: enterpriseApi.addPicture,
  update: enterpriseApi.updatePicture,
  remove: enterpriseApi.deletePicture,
}
export const product: Showcase = {
  noun: '产品',
  name: 'fkProductName',
  described: true,
  pictures: { field: 'productImg', title: '产品图片', most: 3 },
  fault: ({ fkProductName }) => !fkProductName && '请输入产品名称',
  list: enterpriseApi.listProduct,
  add: enterpriseApi.addProduct,
  update: enterpriseApi.updateProduct,
  remove: enterpriseApi.deleteProduct,
}
