import type { Desktop, FileQuestion } from './desktop/desktop.ts';
import { browseFiles } from './file-browser.ts';
import type { Dialogs, MessageBoxOptions, Size } from './types.ts';
import { openIsolatedPage } from './window/isolated-page.ts';
import type { Page } from './window/page.ts';
import { dialogPage, dialogsScript } from './window/page-scripts.ts';

const FIRST_SIZE: Size = { width: 520, height: 320 };

async function fitToBox(page: Page): Promise<void> {
  const box = await page.callShell<Size>('shellBoxSize');
  const { windowId, bounds } = await page.window();
  const frameHeight = (bounds.height ?? 0) - (await page.run<number>('innerHeight'));
  const height = Math.ceil(box.height) + frameHeight;
  await page.engine.root.send('Browser.setWindowBounds', { windowId, bounds: { height } });
}

/** Asks with a box that the shell draws: over the main window, or in a window of its own when there is none. */
async function ask<Answer>(main: Page | undefined, title: string, draw: (page: Page) => Promise<Answer>) {
  if (main && !main.closed && !main.crashed) return draw(main);
  const page = await openIsolatedPage({ html: dialogPage, title, size: FIRST_SIZE }, [dialogsScript]);
  try {
    const answer = draw(page);
    await fitToBox(page);
    return await answer;
  } finally {
    await page.close();
  }
}

const closing = ({ buttons, cancelButton }: MessageBoxOptions) => cancelButton ?? buttons.length - 1;

export function createDialogs(desktop: Desktop, mainPage: () => Page | undefined, startDir: string): Dialogs {
  const choose = (question: FileQuestion) =>
    desktop.chooseFiles?.(question) ??
    ask(mainPage(), question.title, (page) => browseFiles(page, question, startDir));
  return {
    openFiles: ({ title, filters, multiple }) =>
      choose({ kind: multiple ? 'open-many' : 'open', title, filters }),
    async saveFile({ title, filters, defaultPath }) {
      const [path] = await choose({ kind: 'save', title, filters, defaultPath });
      return path ?? null;
    },
    async openFolder({ title }) {
      const [path] = await choose({ kind: 'folder', title, filters: [] });
      return path ?? null;
    },
    messageBox: (options) =>
      ask(mainPage(), options.title, async (page) => {
        const pressed = page.callShell<number>('shellMessage', options);
        const closed = new Promise<number>((resolve) => page.onClosed(() => resolve(closing(options))));
        return Promise.race([pressed, closed]);
      }),
  };
}
