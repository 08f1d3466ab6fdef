import { basename, dirname } from 'node:path';
import type { Desktop, FileQuestion } from './desktop/desktop.ts';
import { EngineClosedError } from './engine/connection.ts';
import { browseFiles } from './file-browser.ts';
import type { Dialogs, Size } from './types.ts';
import { openIsolatedPage } from './window/isolated-page.ts';
import type { Page } from './window/page.ts';
import { dialogPage, dialogsScript } from './window/page-scripts.ts';

const FIRST_SIZE: Size = { width: 520, height: 320 };

/** Makes the window of a box as high as the box. */
async function fitToBox(page: Page): Promise<void> {
  const box = await page.callShell<Size>('shellBoxSize');
  const titleBar = await page.run<number>('outerHeight - innerHeight');
  await page.placeInMiddle({ height: Math.ceil(box.height) + titleBar });
}

/** Draws a box and waits for its answer; a window that is closed meanwhile gives the cancelled one. */
function answerOf<Answer>(
  page: Page,
  draw: (page: Page) => Promise<Answer>,
  cancelled: Answer,
): Promise<Answer> {
  const closed = new Promise<Answer>((resolve) => page.onClosed(() => resolve(cancelled)));
  const answer = draw(page).catch((error) => {
    if (error instanceof EngineClosedError) return cancelled;
    throw error;
  });
  return Promise.race([answer, closed]);
}

export function createDialogs(desktop: Desktop, mainPage: () => Page | undefined, startDir: string): Dialogs {
  /** Asks over the main window, or in a window of its own when there is none. */
  async function ask<Answer>(title: string, draw: (page: Page) => Promise<Answer>, cancelled: Answer) {
    const main = mainPage();
    if (main && !main.closed && !main.crashed) return answerOf(main, draw, cancelled);
    const page = await openIsolatedPage({ html: dialogPage, title, size: FIRST_SIZE }, [dialogsScript]);
    const answer = answerOf(page, draw, cancelled);
    fitToBox(page).catch(() => {});
    return answer.finally(() => page.close());
  }
  async function choose(question: FileQuestion): Promise<string[]> {
    if (!desktop.chooseFiles) return ask(question.title, (page) => browseFiles(page, question), []);
    const cover = (isCovered: boolean) =>
      mainPage()
        ?.callShell('shellCover', isCovered)
        .catch(() => {});
    await cover(true);
    return desktop.chooseFiles(question).finally(() => cover(false));
  }

  return {
    openFiles: ({ title, filters, multiple }) =>
      choose({ kind: multiple ? 'open-many' : 'open', title, filters, folder: startDir, name: '' }),
    async saveFile({ title, filters, defaultPath }) {
      const [path] = await choose({
        kind: 'save',
        title,
        filters,
        folder: dirname(defaultPath),
        name: basename(defaultPath),
      });
      return path ?? null;
    },
    async openFolder({ title }) {
      const [path] = await choose({ kind: 'folder', title, filters: [], folder: startDir, name: '' });
      return path ?? null;
    },
    messageBox: (options) =>
      ask(
        options.title,
        (page) => page.callShell<number>('shellMessage', options),
        options.cancelButton ?? options.buttons.length - 1,
      ),
  };
}
