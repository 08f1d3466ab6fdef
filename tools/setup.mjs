// The door of every npm command: brings the packages of a fresh or changed clone, then goes on with the
// project's own Node. Runs on whatever Node the machine has, so it is plain JavaScript.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const packages = join(root, 'node_modules');
const node = join(packages, 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node');
const stamp = join(packages, '.zevra-paketler');
const wanted = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');

/**
 * Node reads a package's whole package.json again for each of its modules. The query builder's names 447
 * entry points for every database there is, which costs two seconds whenever the program runs from source.
 */
function keepEntryPoints(name, wantedEntry) {
  const file = join(packages, name, 'package.json');
  const description = JSON.parse(readFileSync(file, 'utf8'));
  const kept = Object.entries(description.exports).filter(([entry]) => wantedEntry.test(entry));
  writeFileSync(file, JSON.stringify({ ...description, exports: Object.fromEntries(kept) }));
}

if (!existsSync(node) || !existsSync(stamp) || readFileSync(stamp, 'utf8') !== wanted) {
  console.log('Paketler kuruluyor (ilk seferde bir dakika kadar sürer)…');
  const install = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (install.status !== 0 || !existsSync(node)) {
    console.error('Paketler kurulamadı. İnternet bağlantısını denetleyip komutu yeniden çalıştırın.');
    process.exit(1);
  }
  keepEntryPoints('drizzle-orm', /^\.($|\/sqlite-core$|\/better-sqlite3\/session$)/);
  writeFileSync(stamp, wanted);
}

const { status } = spawnSync(node, [join(root, 'tools', 'run.ts'), ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
});
process.exit(status ?? 1);
