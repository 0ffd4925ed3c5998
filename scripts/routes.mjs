// Lists the routes whose screen nobody has built yet.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const folder = 'src/app'
const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) =>
  /\.tsx?$/.test(file),
)
const open = files.filter((file) => readFileSync(join(folder, file), 'utf8').includes('UnbuiltPage')).sort()
for (const file of open) console.log(file.replace(/\.tsx?$/, ''))
console.log(`\n${open.length} of ${files.length} routes are not built yet.`)
