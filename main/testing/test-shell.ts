import type { FileFilter, MessageBoxOptions, Shell, ShellImage } from '#shell/types.ts';
import { type TestWindow, testWindow } from './test-window.ts';

/** What the tested code asked of the desktop, and what the desktop answers next. */
export interface TestShell extends Shell {
  /** The main windows that were opened. */
  readonly windows: TestWindow[];
  /** Paths that the next dialogs give, first come first served; an empty list is a cancelled dialog. */
  readonly picks: string[][];
  /** The buttons that the next message boxes are closed with; the cancel button when none is left. */
  readonly buttons: number[];
  /** false stands for a system that can't keep secrets now. */
  secretsAvailable: boolean;
  /** The system keeps a key that it doesn't open any more. */
  secretsLost: boolean;
  readonly asked: {
    files: { title: string; filters?: readonly FileFilter[]; defaultPath?: string }[];
    messages: MessageBoxOptions[];
    notices: { title: string; body: string }[];
    copied: string[];
    opened: string[];
    relaunches: { execPath: string; args: readonly string[] }[];
  };
}

const notInTests = (what: string) => async (): Promise<never> => {
  throw new Error(`Test masaüstünde ${what} yok.`);
};

/** A desktop in memory: nothing is drawn, and a test scripts what the user chooses. */
export function testShell(documentsDir = ''): TestShell {
  const asked: TestShell['asked'] = {
    files: [],
    messages: [],
    notices: [],
    copied: [],
    opened: [],
    relaunches: [],
  };
  const picks: string[][] = [];
  const buttons: number[] = [];
  const windows: TestWindow[] = [];
  const pick = (question: TestShell['asked']['files'][number]) => {
    asked.files.push(question);
    return picks.shift() ?? [];
  };
  const shell: TestShell = {
    documentsDir,
    windows,
    picks,
    buttons,
    secretsAvailable: true,
    secretsLost: false,
    asked,
    dialogs: {
      openFiles: async ({ title, filters }) => pick({ title, filters }),
      saveFile: async ({ title, filters, defaultPath }) => pick({ title, filters, defaultPath })[0] ?? null,
      openFolder: async ({ title }) => pick({ title })[0] ?? null,
      async messageBox(options) {
        asked.messages.push(options);
        return buttons.shift() ?? options.cancelButton ?? options.buttons.length - 1;
      },
    },
    secrets: {
      available: () => shell.secretsAvailable,
      seal: (text) => Buffer.from(text).reverse(),
      unseal: (blob) => Buffer.from(blob).reverse().toString(),
      isLost: () => shell.secretsLost,
      renew() {
        shell.secretsLost = false;
        shell.secretsAvailable = true;
      },
    },
    lockSingleInstance: async () => true,
    holdFolder() {},
    warmUp: async () => null,
    async openMainWindow(options) {
      const window = testWindow(options);
      windows.push(window);
      return window;
    },
    openIsolatedPage: notInTests('pencere'),
    openBrowsingWindow: notInTests('pencere'),
    notify: (notice) => void asked.notices.push(notice),
    copyText: async (text) => void asked.copied.push(text),
    openExternal: async (url) => void asked.opened.push(url),
    openPath: async (path) => void asked.opened.push(path),
    hasProtocolHandler: async () => false,
    decodeImage: async (): Promise<ShellImage | null> => null,
    relaunch: (options) => void asked.relaunches.push(options),
    async close() {
      for (const window of windows) await window.close();
    },
  };
  return shell;
}
