import type { MainWindow, MainWindowOptions, Menu, WindowCrash } from '#shell/types.ts';

/** A window that draws nothing: a test does to it what a user, a page or the system would. */
export interface TestWindow extends MainWindow {
  /** What the page would ask of the program. */
  readonly options: MainWindowOptions;
  /** What the program asked of the window, oldest first: 'focus', 'reload' and the scripts that it ran. */
  readonly asked: string[];
  /** What the scripts answer, first come first served. */
  readonly answers: unknown[];
  pageError(text: string): void;
  crash(crash: WindowCrash): void;
}

export function testWindow(options: MainWindowOptions): TestWindow {
  const asked: string[] = [];
  const answers: unknown[] = [];
  const listeners = {
    closed: [] as (() => void)[],
    pageError: [] as ((text: string) => void)[],
    crashed: [] as ((crash: WindowCrash) => void)[],
  };
  let closed = false;
  let menu: readonly Menu[] = [];
  let { size } = options;
  return {
    options,
    asked,
    answers,
    focused: true,
    get closed() {
      return closed;
    },
    get menu() {
      return menu;
    },
    setMenu(menus) {
      menu = menus;
    },
    focus: async () => void asked.push('focus'),
    reload: async () => void asked.push('reload'),
    async run<T>(script: string) {
      asked.push(script);
      return answers.shift() as T;
    },
    capturePng: async () => new Uint8Array(),
    async close() {
      if (closed) return;
      closed = true;
      for (const listener of listeners.closed) listener();
    },
    size: async () => size,
    contentSize: async () => size,
    async setSize(wanted) {
      size = wanted;
    },
    zoom: async (change) => void asked.push(`zoom ${change}`),
    toggleFullScreen: async () => void asked.push('full screen'),
    openDeveloperTools: async () => void asked.push('developer tools'),
    askToClose: async () => void asked.push('close'),
    send() {},
    onLoaded: (listener) => listener(),
    onClosed: (listener) => void listeners.closed.push(listener),
    onPageError: (listener) => void listeners.pageError.push(listener),
    onCrashed: (listener) => void listeners.crashed.push(listener),
    pageError(text) {
      for (const listener of listeners.pageError) listener(text);
    },
    crash(crash) {
      for (const listener of listeners.crashed) listener(crash);
    },
  };
}
