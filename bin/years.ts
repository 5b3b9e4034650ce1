import Database from 'better-sqlite3'

/** kinds of records that grow with every year; people, accounts, subjects and rights hardly do */
const growing =
  /^(Rent(Agreement|Contract|Other|Novation|Lend|Housing|Building|Tenant|Owner|Follow|Collect|Invoice|Repair)|Payment|Decision|Message|Log|Predetermine)/
const named = ['RentTenant', 'RentOwner', 'RentBuilding']

/** Returns a database with many copies of its records, each complete, like that of a company after years. */
export function afterYears(image: Buffer, times: number): Buffer {
  const db = new Database(image)
  const rows = db.prepare('SELECT id, team, kind, json FROM doc ORDER BY rowid').all() as Record<string, string>[]
  const own = rows.filter(({ team, kind }) => team && growing.test(kind!))
  const ids = new Set(own.map(({ id }) => id))
  const names = new Set(own.filter(({ kind }) => named.includes(kind!)).map(({ json }) => JSON.parse(json!).name))
  const add = db.prepare('INSERT INTO doc (id, team, kind, json) VALUES (?, ?, ?, ?)')
  db.transaction(() => {
    for (let turn = 1; turn < times; turn++) {
      const renamed = (text = '') =>
        text
          .replace(/\d{19}/g, (id) => (ids.has(id) ? String(BigInt(id) + BigInt(turn) * 1_000_000n) : id))
          .replace(/"([^"\\]+)"/g, (text, name) => (names.has(name) ? `"${name}${turn + 1}"` : text))
      for (const { id, team, kind, json } of own) add.run(renamed(id), team, kind, renamed(json))
    }
  })()
  const grown = db.serialize()
  db.close()
  return grown
}
