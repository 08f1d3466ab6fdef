// The last step of an installation. The new program's own Node runs this file where the installer has unpacked it:
// make-current.ts PROGRAM_FOLDER VERSION_FOLDER
import {
  closeSync,
  copyFileSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';

const VERSIONS = 'surumler';
/** What shortcuts and other programs name: these paths stay the same for good. */
const PROGRAM = 'Zevra.exe';
const MAIN = 'main.js';

function flush(file: string): void {
  const descriptor = openSync(file, 'r+');
  fsyncSync(descriptor);
  closeSync(descriptor);
}

/** What is held by another program goes with the next version. */
function attempt(step: () => void): void {
  try {
    step();
  } catch {}
}

/**
 * Makes an unpacked version the one that starts. Until the very last file is replaced the old version is whole, from then
 * on the new one; what is left of older ones goes afterwards.
 */
export function makeCurrent(root: string, version: string): void {
  const folder = join(root, VERSIONS, version);
  // A power cut must not leave empty files in a program that counts.
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true }))
    if (entry.isFile() && entry.name !== PROGRAM) flush(join(entry.parentPath, entry.name));
  // Nobody can write or move the one that runs now. The older version works with the newer Node, too.
  const program = join(root, 'Zevra.yeni.exe');
  copyFileSync(join(folder, PROGRAM), program);
  flush(program);
  renameSync(program, join(root, PROGRAM));

  const mainFolder = join(root, 'dist', 'main');
  mkdirSync(mainFolder, { recursive: true });
  const next = join(mainFolder, 'yeni.js');
  writeFileSync(next, `import('../../${VERSIONS}/${version}/dist/main/${MAIN}');\n`);
  flush(next);
  renameSync(next, join(mainFolder, MAIN));

  const remove = (path: string) => attempt(() => rmSync(path, { recursive: true, force: true }));
  const removeOthers = (parent: string, kept: string) => {
    for (const name of readdirSync(parent)) if (name !== kept) remove(join(parent, name));
  };
  removeOthers(join(root, VERSIONS), version);
  removeOthers(mainFolder, MAIN);
  removeOthers(join(root, 'dist'), 'main');
  // Where versions before these folders had their parts.
  for (const name of ['node_modules', 'package.json', 'resources/help', 'resources/tessdata'])
    remove(join(root, name));
  mkdirSync(join(root, 'resources'), { recursive: true });
  for (const name of ['Lisanslar.txt', 'resources/zevra.ico'])
    attempt(() => copyFileSync(join(folder, name), join(root, name)));
}

const [, , root, version] = process.argv;
if (import.meta.main && root && version) makeCurrent(root, version);
