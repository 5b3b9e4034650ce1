/** The page to add a person who wasn't found. */
export function newPersonPage(kind: string | undefined, keyword: string): [path: string, query?: object] {
  if (kind === '5') return ['/pagesB/ownerManager/add', { keyword }]
  if (kind === '6') return ['/pagesB/rentManager/add', { keyword }]
  if (kind === '7') return ['/pagesA/empManage/add']
  return ['/pagesB/manager/companyerManager/add', { type: kind }]
}
