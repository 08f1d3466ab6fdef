/*
 * Binds one program instance to its state folder, its browser engine and the desktop's services.
 * The returned methods share closure variables: the lock, the folder hold, one engine promise, the
 * main window and the set of open browsing windows. warmUp and openMainWindow go through the same
 * engine promise, so whichever comes first starts the browser. Copying text and decoding pictures
 * need an open main window.
 */
import { join } from 'node:path';
import { currentDesktop } from './desktop/desktop.ts';
import { startDetached } from './desktop/run.ts';
import { createDialogs } from './dialogs.ts';
import { type Engine, startEngine } from './engine/engine.ts';
import { holdFolder } from './folder-lock.ts';
import { findDocumentsDir } from './folders.ts';
import { decodePicture } from './pictures.ts';
import { createSecretStore } from './secrets.ts';
import { lockSingleInstance } from './single-instance.ts';
import type { MainWindowOptions, Shell, ShellOptions, ShellPage, WindowLook } from './types.ts';
import { openBrowsingWindow } from './window/browsing-window.ts';
import { openIsolatedPage } from './window/isolated-page.ts';
import { openMainWindow, type ProgramWindow } from './window/main-window.ts';

/** The desktop as the program meets it: the windows are the installed browser's, the rest is the system's own. */
export function createShell({ name, stateDir, warn }: ShellOptions): Shell {
  const desktop = currentDesktop();
  const documentsDir = findDocumentsDir();
  // Does nothing until lockSingleInstance wins the lock, so close can call it in any case.
  let unlock = () => {};
  let leaveFolder: (() => void) | undefined;
  let engine: Promise<Engine> | undefined;
  let mainWindow: ProgramWindow | undefined;
  const browsing = new Set<ShellPage>();

  const startMainEngine = (look: WindowLook) => {
    const network = look.developerTools ? 'yerel' : 'yok';
    // Only the first call's look and network count: a later call gets the same promise, also when
    // it has rejected. The profile lies inside the state folder.
    engine ??= startEngine({ ...look, network, profileDir: join(stateDir, 'Tarayici') });
    return engine;
  };
  const requireWindow = () => {
    if (!mainWindow || mainWindow.closed) throw new Error('Program penceresi açık değil.');
    return mainWindow;
  };

  const takeFolder = () => {
    // A second call finds the hold and doesn't take it again. When holdFolder throws, nothing is
    // stored and the next call tries anew.
    leaveFolder ??= holdFolder(stateDir);
  };

  return {
    documentsDir,
    dialogs: createDialogs(desktop, () => mainWindow, documentsDir, warn),
    secrets: createSecretStore((renew) => desktop.secretKey(name, renew), warn),
    async lockSingleInstance(onSecondStart) {
      const free = await lockSingleInstance(stateDir, onSecondStart);
      if (free) unlock = free;
      return free !== null;
    },
    holdFolder: takeFolder,
    warmUp(look) {
      takeFolder();
      // A failure is told by openMainWindow, which waits for the same engine.
      return startMainEngine(look).then(
        () => performance.now(),
        () => null,
      );
    },
    async openMainWindow(options: MainWindowOptions) {
      mainWindow = await openMainWindow(await startMainEngine(options), options);
      return mainWindow;
    },
    openIsolatedPage,
    async openBrowsingWindow(options) {
      const page = await openBrowsingWindow(options);
      browsing.add(page);
      // A window that has closed leaves the set, so close doesn't shut it a second time.
      page.onClosed(() => browsing.delete(page));
      return page;
    },
    notify(notice) {
      // A system without notices is no failure of what is told: the window's own list has it too.
      desktop.notify(name, notice).catch(() => {});
    },
    async copyText(text) {
      const copied = await requireWindow().callShell<boolean>('shellCopy', text);
      if (!copied) throw new Error('Metin panoya kopyalanamadı.');
    },
    openExternal: (url) => desktop.openExternal(new URL(url).href),
    openPath: (path) => desktop.openPath(path),
    hasProtocolHandler: (scheme) => desktop.hasProtocolHandler(scheme),
    decodeImage: (bytes) => decodePicture(requireWindow(), bytes),
    relaunch({ execPath, args }) {
      process.once('exit', () => startDetached(execPath, args));
    },
    async close() {
      // A start still under way is waited for, so its browser isn't left running; one that failed
      // leaves nothing to close.
      const started = await engine?.catch(() => undefined);
      // What the user signed in to there must not outlive the program.
      await Promise.all([started, ...browsing].map((window) => window?.close()));
      // Comes after the engine has closed, because its profile is in this folder.
      leaveFolder?.();
      unlock();
    },
  };
}
