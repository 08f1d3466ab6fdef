/*
 * Serves the desktop interface on macOS with the system's own commands: open for links and paths,
 * osascript for dialogs and notices, security for the key. Scripts go through ask, which hands
 * them the question as q and gives back what they return as printed text. The callers that need a
 * value parse or compare that text.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import type { Desktop, FileQuestion } from './desktop.ts';
import { open, run } from './run.ts';

/** The question reaches the script as an argument, never as a part of its text. */
const ask = (script: string, question: unknown) =>
  run('osascript', [
    '-l',
    'JavaScript',
    '-e',
    `const app = Application.currentApplication();
     app.includeStandardAdditions = true;
     function run([json]) { const q = JSON.parse(json); ${script} }`,
    JSON.stringify(question),
  ]);

/**
 * The script turns this error into an empty list, so a cancelled dialog doesn't look like a failed
 * one.
 */
const USER_CANCELLED = -128;
/**
 * The concat makes one path and a list of paths alike, and String turns the path objects into text
 * that JSON can carry.
 */
const CHOOSE_FILES = `
  const choose = {
    open: () => app.chooseFile({ withPrompt: q.title, ...q.types }),
    'open-many': () => app.chooseFile({ withPrompt: q.title, ...q.types, multipleSelectionsAllowed: true }),
    save: () => app.chooseFileName({ withPrompt: q.title, defaultName: q.name, defaultLocation: Path(q.folder) }),
    folder: () => app.chooseFolder({ withPrompt: q.title }),
  };
  app.activate();
  try {
    return JSON.stringify([].concat(choose[q.kind]()).map(String));
  } catch (error) {
    if (error.errorNumber === ${USER_CANCELLED}) return '[]';
    throw error;
  }`;

async function chooseFiles({ filters, ...question }: FileQuestion): Promise<string[]> {
  const extensions = filters.flatMap((filter) => filter.extensions);
  // One filter with * lifts the limit for all: xlsx and * give {}, which adds nothing when spread
  // into the options, while xlsx and csv give both as ofType.
  const types = extensions.length && !extensions.includes('*') ? { ofType: extensions } : {};
  return JSON.parse(await ask(CHOOSE_FILES, { ...question, types }));
}

/**
 * The exit code of security when there is no such entry. Only then is a key made; another failure
 * throws, so an existing key is not replaced.
 */
const NOT_FOUND = 44;

function secretKey(program: string): Uint8Array {
  const entry = ['-s', program, '-a', 'anahtar'];
  const known = spawnSync('security', ['find-generic-password', ...entry, '-w'], { encoding: 'utf8' });
  // The line end that security prints after the password does no harm, since base64 decoding skips
  // it.
  if (known.status === 0) return Buffer.from(known.stdout, 'base64');
  if (known.status !== NOT_FOUND) throw new Error(known.stderr);
  const key = randomBytes(32);
  // Over the standard input, since every user can read the arguments of a running program.
  const command = ['add-generic-password', ...entry, '-w', key.toString('base64')].join(' ');
  execFileSync('security', ['-i'], { input: `${command}\n` });
  return key;
}

export const mac: Desktop = {
  openExternal: (url) => open('open', [url]),
  openPath: (path) => open('open', [path]),
  hasProtocolHandler: async (scheme) => {
    // A missing application comes back as a wrapped nil, which counts as true in JavaScript, hence
    // isNil.
    const script = `ObjC.import('AppKit');
      const url = $.NSURL.URLWithString(q + '://');
      return String(!$.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL(url).isNil());`;
    return (await ask(script, scheme)).trim() === 'true';
  },
  notify: async (_program, { title, body }) => {
    await ask('app.displayNotification(q.body, { withTitle: q.title });', { title, body });
  },
  alert: (notice) => ask("app.displayAlert(q.title, { message: q.body, as: 'critical' });", notice),
  chooseFiles,
  secretKey,
};
