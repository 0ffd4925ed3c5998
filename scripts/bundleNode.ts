import { execFileSync } from 'node:child_process'
import { existsSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Puts an entry and everything it imports into one file, as plain Node runs it: where a module has a
 * `.node.ts` form, that one is taken. Gives the path of the file, which the caller removes.
 * A program that must outlive a reinstallation of the packages goes into a folder of its own.
 */
export function bundleForNode(entry: string, folder?: string): string {
  const root = process.cwd()
  // The native database cannot be part of the file; it is found from where the file lies.
  const link = folder && join(folder, 'node_modules')
  if (link && !existsSync(link)) symlinkSync(join(root, 'node_modules'), link)
  const name = `${entry.replace(/\W+/g, '-')}-${process.pid}.js`
  const outfile = join(folder ?? join(root, 'node_modules/.cache/quorvane'), name)
  execFileSync(
    join(root, 'node_modules/.bin/esbuild'),
    [
      entry,
      '--bundle',
      '--platform=node',
      '--log-level=error',
      '--resolve-extensions=.node.tsx,.node.ts,.tsx,.ts,.js,.json',
      '--external:@signalapp/sqlcipher',
      '--external:playwright-core',
      `--outfile=${outfile}`,
    ],
    { cwd: root, stdio: ['ignore', 'inherit', 'inherit'] },
  )
  return outfile
}
