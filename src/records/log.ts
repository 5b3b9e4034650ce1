/** Who did what, and when. */
export interface LogEntry {
  id?: string
  createName?: string
  createPhone?: string
  createTime?: string
  notes?: string
  logContent?: string
  picPaths?: string
}
