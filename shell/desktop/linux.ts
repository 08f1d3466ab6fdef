/*
 * Serves the desktop interface by starting command-line programs, with no command shell between.
 * The dialog program is chosen once, when linux() is called, and then serves both file questions
 * and alerts. A file question becomes arguments in the form that this program understands, and the
 * paths it prints come back one to a line. The key goes through secret-tool synchronously, so the
 * caller is blocked until the keyring has answered.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import type { FileFilter } from '../types.ts';
import type { Desktop, FileQuestion } from './desktop.ts';
import { CommandError, isInstalled, open, run } from './run.ts';

const CANCELLED = 1;

/** Patterns tell capital letters apart here, and files from Windows often end in them. */
const patternsOf = ({ extensions }: FileFilter) =>
  extensions.flatMap((extension) =>
    extension === '*' ? ['*'] : [`*.${extension.toLowerCase()}`, `*.${extension.toUpperCase()}`],
  );

function zenityArguments({ kind, title, filters, folder, name }: FileQuestion): string[] {
  const special = {
    open: [],
    'open-many': ['--multiple', '--separator=\n'],
    save: ['--save', '--confirm-overwrite'],
    folder: ['--directory'],
  }[kind];
  // A filter named Excel with the extension xlsx becomes "Excel | *.xlsx *.XLSX".
  const shown = filters.map((filter) => `--file-filter=${filter.name} | ${patternsOf(filter).join(' ')}`);
  // With an empty name the path ends in a slash, which makes zenity start inside the folder.
  return ['--file-selection', `--title=${title}`, `--filename=${folder}/${name}`, ...special, ...shown];
}

function kdialogArguments({ kind, title, filters, folder, name }: FileQuestion): string[] {
  const shown = filters.map((filter) => `${filter.name} (${patternsOf(filter).join(' ')})`).join('\n');
  const special = {
    open: ['--getopenfilename', folder, shown],
    'open-many': ['--multiple', '--separate-output', '--getopenfilename', folder, shown],
    save: ['--getsavefilename', `${folder}/${name}`, shown],
    folder: ['--getexistingdirectory', folder],
  }[kind];
  return ['--title', title, ...special];
}

const DIALOG_PROGRAMS = { zenity: zenityArguments, kdialog: kdialogArguments };

const ALERT_ARGUMENTS = {
  // Without --no-markup, zenity would read < and & in the body as markup.
  zenity: (title: string, body: string) => ['--error', '--no-markup', `--title=${title}`, `--text=${body}`],
  kdialog: (title: string, body: string) => ['--title', title, '--error', body],
  xmessage: (title: string, body: string) => ['-center', `${title}\n\n${body}`],
};

async function chooseWith(program: keyof typeof DIALOG_PROGRAMS, question: FileQuestion): Promise<string[]> {
  try {
    const chosen = await run(program, DIALOG_PROGRAMS[program](question));
    return chosen.split('\n').filter(Boolean);
  } catch (error) {
    // Only this exit code means an empty choice. Any other failure goes on to the caller, which
    // can then show a dialog of its own.
    if (error instanceof CommandError && error.exitCode === CANCELLED) return [];
    throw error;
  }
}

/** `search` also finds what is locked; only where there is nothing at all may a new key be made. */
function secretKey(program: string): Uint8Array {
  const mark = ['program', program];
  const ask = (args: string[], input = '') =>
    execFileSync('secret-tool', args, { encoding: 'utf8', input, stdio: 'pipe' });
  if (!ask(['search', ...mark])) {
    const key = randomBytes(32);
    // The key goes over the standard input, as base64 because the keyring entry is read back as
    // text.
    ask(['store', `--label=${program}`, ...mark], key.toString('base64'));
    return key;
  }
  return Buffer.from(ask(['lookup', ...mark]), 'base64');
}

export function linux(): Desktop {
  // With neither program, alerts fall to xmessage and chooseFiles stays undefined.
  const dialogs = isInstalled('zenity') ? 'zenity' : isInstalled('kdialog') ? 'kdialog' : undefined;
  return {
    openExternal: (url) => open('xdg-open', [url]),
    openPath: (path) => open('xdg-open', [path]),
    hasProtocolHandler: async (scheme) =>
      (await run('xdg-mime', ['query', 'default', `x-scheme-handler/${scheme}`])).trim() !== '',
    // The two dashes end the options, so a title that begins with a dash is still a title.
    notify: async (program, { title, body }) => {
      await run('notify-send', [`--app-name=${program}`, '--', title, body]);
    },
    alert: ({ title, body }) =>
      run(dialogs ?? 'xmessage', ALERT_ARGUMENTS[dialogs ?? 'xmessage'](title, body)),
    chooseFiles: dialogs && ((question) => chooseWith(dialogs, question)),
    secretKey,
  };
}
