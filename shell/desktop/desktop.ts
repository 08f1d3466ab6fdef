import type { FileFilter } from '../types.ts';
import { linux } from './linux.ts';
import { mac } from './mac.ts';
import { windows } from './windows.ts';

export interface FileQuestion {
  kind: 'open' | 'open-many' | 'save' | 'folder';
  title: string;
  filters: readonly FileFilter[];
  /** Where the dialog starts. */
  folder: string;
  /** The name that a save dialog proposes; empty for the others. */
  name: string;
}

/** What the operating system itself does for the program. */
export interface Desktop {
  openExternal(url: string): Promise<void>;
  openPath(path: string): Promise<void>;
  hasProtocolHandler(scheme: string): Promise<boolean>;
  notify(program: string, notice: { title: string; body: string }): Promise<void>;
  /** A message box of the system, for when no window of ours can be drawn. Completes when it is closed. */
  alert(notice: { title: string; body: string }): Promise<unknown>;
  /** The chosen paths, none when cancelled. Missing where the system brings no dialog: the shell then draws its own. */
  chooseFiles?(question: FileQuestion): Promise<string[]>;
  /**
   * The 32 bytes that the system keeps for the signed-in user, made at the first call. Fails when it keeps none, with a
   * `LostKeyError` when it doesn't open them any more; `renew` then makes others.
   */
  secretKey(program: string, renew?: boolean): Uint8Array;
}

export function currentDesktop(): Desktop {
  switch (process.platform) {
    case 'win32':
      return windows;
    case 'darwin':
      return mac;
    default:
      return linux();
  }
}
