import { mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** A window of the program offers nothing that belongs to browsing: no saved passwords, forms or translations. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false, has_seen_welcome_page: true },
  credentials_enable_service: false,
  intl: { accept_languages: 'tr-TR,tr', selected_languages: 'tr-TR,tr' },
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
};

/** The engine keeps the size that a user gave its pages; the program's own is kept by its menu bar. */
function forgetZoom(file: string): void {
  try {
    const { partition, ...preferences } = JSON.parse(readFileSync(file, 'utf8'));
    if (partition?.per_host_zoom_levels || partition?.default_zoom_level)
      writeFileSync(file, JSON.stringify(preferences));
  } catch {
    // The engine itself replaces a file that can't be read.
  }
}

/** Lays the engine's own folder; one that already exists is left as it is but for the size of its pages. */
export function prepareProfile(folder: string, savesPdfs: boolean): void {
  const settings = join(folder, 'Default');
  mkdirSync(settings, { recursive: true });
  const preferences = { ...PREFERENCES, plugins: { always_open_pdf_externally: savesPdfs } };
  const file = join(settings, 'Preferences');
  try {
    writeFileSync(file, JSON.stringify(preferences), { flag: 'wx' });
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'EEXIST')) throw error;
    forgetZoom(file);
  }
}

const LOCK = 'SingletonLock';
const LOCK_SOCKET = 'SingletonSocket';
const CLOSING_PAUSE_MS = 100;
const CLOSING_PAUSES = 30;

function answers(socket: string): Promise<boolean> {
  return new Promise((resolve) => {
    const connection = connect(socket);
    connection.once('connect', () => {
      connection.destroy();
      resolve(true);
    });
    connection.once('error', () => resolve(false));
  });
}

/** Whether the engine that locked the folder still runs on this computer: it listens for further starts. */
async function isHeld(folder: string): Promise<boolean> {
  try {
    return await answers(readlinkSync(join(folder, LOCK_SOCKET)));
  } catch {
    return false;
  }
}

/** A lock bears the name of its computer. Only one that bears another name is no engine's to remove. */
export function isLockedByAnother(folder: string): boolean {
  try {
    const owner = readlinkSync(join(folder, LOCK));
    return owner.slice(0, owner.lastIndexOf('-')) !== hostname();
  } catch {
    return false;
  }
}

/**
 * Removes the lock that an engine left in a power cut, when the computer has another name by now: no engine would take
 * the folder any more. That no second program has it is seen to by `holdFolder`; an engine whose program was killed
 * ends in a moment.
 */
export async function unlockProfile(folder: string): Promise<void> {
  for (let pauses = 0; pauses < CLOSING_PAUSES && (await isHeld(folder)); pauses++)
    await wait(CLOSING_PAUSE_MS);
  for (const name of [LOCK, LOCK_SOCKET, 'SingletonCookie']) rmSync(join(folder, name), { force: true });
}
