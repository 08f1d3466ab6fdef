import { appendFileSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';

/** The technical log. Writing to it never fails its caller. */
export interface Logger {
  /** The folder of the daily files. */
  dir: string;
  info(message: string, detail?: unknown): void;
  warn(message: string, detail?: unknown): void;
  error(message: string, detail?: unknown): void;
}

type Level = 'BILGI' | 'UYARI' | 'HATA';

const KEPT_FILES = 30;
const LOG_FILE = /^zevra-\d{4}-\d{2}-\d{2}\.log$/;

/** Writes one text file a day. The day is that of the lines' own times, which are in UTC. */
export function createFileLogger(dir: string, clock: () => Date = () => new Date()): Logger {
  let currentFile = '';

  function write(level: Level, message: string, detail: unknown): void {
    const time = clock().toISOString();
    const file = `zevra-${time.slice(0, 10)}.log`;
    if (file !== currentFile) {
      currentFile = file;
      ignoringFailure(() => pruneOldFiles(dir, file));
    }
    const line = `${time} [${level}] ${oneLine(message + detailText(detail))}\n`;
    ignoringFailure(() => {
      // A factory reset deletes the folder, and tells whose it is by what lies in there: only a line makes it.
      mkdirSync(dir, { recursive: true });
      appendFileSync(join(dir, file), line);
    });
  }

  return {
    dir,
    info: (message, detail) => write('BILGI', message, detail),
    warn: (message, detail) => write('UYARI', message, detail),
    error: (message, detail) => write('HATA', message, detail),
  };
}

function ignoringFailure(step: () => void): void {
  try {
    step();
  } catch {
    // A full disk or a locked file costs a line, never the work that wanted to log it.
  }
}

function pruneOldFiles(dir: string, today: string): void {
  const older = readdirSync(dir).filter((name) => LOG_FILE.test(name) && name < today);
  for (const name of older.sort().slice(0, 1 - KEPT_FILES)) rmSync(join(dir, name));
}

function detailText(detail: unknown): string {
  if (detail === undefined) return '';
  if (typeof detail === 'string') return ` | ${detail}`;
  try {
    return ` | ${inspect(detail, { breakLength: Number.POSITIVE_INFINITY, compact: true, depth: 6 })}`;
  } catch {
    return ' | (ayrıntı yazıya çevrilemedi)';
  }
}

const oneLine = (text: string) => text.trim().replace(/\s*[\r\n]+\s*/g, ' ⏎ ');
