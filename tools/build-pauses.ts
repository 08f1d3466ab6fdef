// Reading a large part of the program would hold up the window: between its modules the built code lets it answer.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What the bundler tells of a file that it has written. */
export interface WrittenChunk {
  type: 'chunk';
  fileName: string;
  isEntry: boolean;
  imports: string[];
}

const HELPER = 'pause.js';
const HELPER_CODE = `const LONGEST_MS = 10;
let since = 0;
let last = Promise.resolve();
export const isDue = () => performance.now() - since > LONGEST_MS;
// Files are read side by side: only one of them goes on in each turn.
export const pause = () =>
  (last = last.then(() => new Promise(setImmediate)).then(() => {
    since = performance.now();
  }));
`;
/** The bundler names each module of our own before its code. */
const MODULE_START = /^\/\/ (?:packages|engine|main)\/\S+\.ts$/gm;

/** All that is read together with the files. */
function readWith(files: readonly string[], chunks: ReadonlyMap<string, WrittenChunk>): Set<string> {
  const read = new Set(files);
  for (const file of read) for (const imported of chunks.get(file)?.imports ?? []) read.add(imported);
  return read;
}

/** What the program and its threads start with is read in one go: nobody can ask them anything before. */
export function addPauses(written: readonly WrittenChunk[], folder: string, start: readonly string[]): void {
  const chunks = new Map(written.map((chunk) => [chunk.fileName, chunk]));
  const entries = written.filter(({ isEntry }) => isEntry).map(({ fileName }) => fileName);
  const atOnce = readWith([...entries, ...start], chunks);
  for (const { fileName } of written) {
    if (atOnce.has(fileName)) continue;
    const path = join(folder, fileName);
    const code = readFileSync(path, 'utf8');
    const paused = code.replace(MODULE_START, 'if (zvIsDue()) await zvPause();\n$&');
    if (paused !== code)
      writeFileSync(path, `import { isDue as zvIsDue, pause as zvPause } from "./${HELPER}";\n${paused}`);
  }
  writeFileSync(join(folder, HELPER), HELPER_CODE);
}
