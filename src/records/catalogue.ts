/** A thing that rooms can hold, or a kind of work on them. 0: it comes with the service and stays as it is. */
export interface CatalogueItem {
  id: string
  name: string
  maintainFlag?: number
}
