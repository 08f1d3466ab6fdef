// What Windows knows of its SQL Server instances, asked through its own command-line programs.
import type { Runner } from '#workers/sql/programs.ts';

export const LOCAL_COMMAND_TIMEOUT_MS = 20_000;

const ROOTS = [
  'HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Microsoft SQL Server',
  'HKEY_LOCAL_MACHINE\\SOFTWARE\\WOW6432Node\\Microsoft\\Microsoft SQL Server',
];

/** The data of a key's own values by name; its subkeys follow them in the output. */
function parseRegValues(output: string): Map<string, string> {
  const [before = '', own = ''] = output.split(/^HKEY_.*$/im);
  const values = `${before}${own}`.matchAll(/^ {4}(.+?) {4}REG_[A-Z0-9_]+(?: {4}(.*))?$/gm);
  return new Map([...values].map(([, name = '', data = '']) => [name, data.trim()]));
}

export async function readKey(run: Runner, key: string): Promise<Map<string, string>> {
  const { code, stdout } = await run('reg', ['query', key], LOCAL_COMMAND_TIMEOUT_MS);
  return parseRegValues(code === 0 ? stdout : '');
}

export interface RegisteredInstance {
  name: string;
  /** The key under which its settings lie. */
  key: string;
}

export async function registeredInstances(run: Runner): Promise<RegisteredInstance[]> {
  const found = new Map<string, RegisteredInstance>();
  for (const root of ROOTS)
    for (const [name, id] of await readKey(run, `${root}\\Instance Names\\SQL`))
      if (id && !found.has(name.toUpperCase()))
        found.set(name.toUpperCase(), { name, key: `${root}\\${id}` });
  return [...found.values()];
}

const STATE_LABELS: Readonly<Record<string, string>> = {
  RUNNING: 'Running',
  STOPPED: 'Stopped',
  START_PENDING: 'StartPending',
  STOP_PENDING: 'StopPending',
  PAUSED: 'Paused',
  PAUSE_PENDING: 'PausePending',
  CONTINUE_PENDING: 'ContinuePending',
};

export const serviceStatusLabel = (state: string | null): string | null =>
  state && (STATE_LABELS[state] ?? state);

/** The line's name may be translated; its one-digit code and the word after it aren't. None without such a service. */
export async function serviceState(run: Runner, service: string): Promise<string | null> {
  const { code, stdout } = await run('sc.exe', ['query', service], LOCAL_COMMAND_TIMEOUT_MS);
  return code === 0 ? (/:\s*[1-7]\s+([A-Z_]{4,})/.exec(stdout)?.[1] ?? null) : null;
}
