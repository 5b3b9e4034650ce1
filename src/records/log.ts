/** An entry of a change log. */
export interface LogEntry {
  id?: string
  createName?: string
  createPhone?: string
  createTime?: string
  notes?: string
  logContent?: string
  picPaths?: string
}
