import { execFileSync } from 'node:child_process'
import { join } from 'node:path'

/**
 * Makes one file of an entry and everything it imports, as plain Node runs it: where a module has a
 * `.node.ts` form, that one is taken. Gives the path of the file.
 */
export function bundleForNode(entry: string): string {
  const root = process.cwd()
  // Inside node_modules, so that the native database is found from there.
  const outfile = join(
    root,
    'node_modules/.cache/quorvane',
    `${entry.replace(/\W+/g, '-')}-${process.pid}.js`,
  )
  execFileSync(
    join(root, 'node_modules/.bin/esbuild'),
    [
      entry,
      '--bundle',
      '--platform=node',
      '--log-level=error',
      '--resolve-extensions=.node.tsx,.node.ts,.tsx,.ts,.js,.json',
      '--external:@signalapp/sqlcipher',
      `--outfile=${outfile}`,
    ],
    { cwd: root, stdio: ['ignore', 'inherit', 'inherit'] },
  )
  return outfile
}
