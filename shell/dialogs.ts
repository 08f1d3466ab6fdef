/*
 * Puts the program's questions to the user. File questions go to the system's dialog first and to
 * a drawn file browser when that is missing or fails; message boxes go the other way, drawn first
 * and left to the system only when there is no browser. Whatever is drawn passes through the inner
 * ask, which picks the window, and answerOf, which turns a closed window into the cancelled
 * answer.
 */
import { basename, dirname } from 'node:path';
import type { Desktop, FileQuestion } from './desktop/desktop.ts';
import { EngineClosedError } from './engine/connection.ts';
import { NoBrowserError } from './engine/engine.ts';
import { browseFiles } from './file-browser.ts';
import type { Dialogs, ShellOptions, Size } from './types.ts';
import { openIsolatedPage } from './window/isolated-page.ts';
import type { Page } from './window/page.ts';
import { dialogPage, dialogsScript } from './window/page-scripts.ts';

/**
 * Only a start: fitToBox corrects the height once the box is drawn, and the width stays.
 */
const FIRST_SIZE: Size = { width: 520, height: 320 };

/** Makes the window of a box as high as the box. */
async function fitToBox(page: Page): Promise<void> {
  const box = await page.callShell<Size>('shellBoxSize');
  const titleBar = await page.run<number>('outerHeight - innerHeight');
  // A box of 187.4 with a title bar of 28 gives 188 + 28 = 216; rounding down would cut the box.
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
  // Closing can show itself as a failed call or as the closed event; whichever comes first, the
  // answer is the same.
  return Promise.race([answer, closed]);
}

/**
 * The main page is asked for anew at each question, since it may not exist yet or may have closed.
 */
export function createDialogs(
  desktop: Desktop,
  mainPage: () => Page | undefined,
  startDir: string,
  warn: ShellOptions['warn'] = () => {},
): Dialogs {
  /** Asks over the main window, or in a window of its own when there is none. */
  async function ask<Answer>(title: string, draw: (page: Page) => Promise<Answer>, cancelled: Answer) {
    const main = mainPage();
    if (main && !main.closed && !main.crashed) return answerOf(main, draw, cancelled);
    const page = await openIsolatedPage({ html: dialogPage, title, size: FIRST_SIZE }, [dialogsScript]);
    const answer = answerOf(page, draw, cancelled);
    // The box can be answered at the wrong height too, so a failure here is ignored.
    fitToBox(page).catch(() => {});
    return answer.finally(() => page.close());
  }
  async function choose(question: FileQuestion): Promise<string[]> {
    const browse = () => ask(question.title, (page) => browseFiles(page, question), []);
    if (!desktop.chooseFiles) return browse();
    const cover = (isCovered: boolean) =>
      mainPage()
        ?.callShell('shellCover', isCovered)
        .catch(() => {});
    // Waited for, so that the page has its cover before the dialog appears.
    await cover(true);
    try {
      // The cover is told to go before the catch runs, because browse may draw on that same page.
      // A cancelled dialog gives an empty list and no error, so it doesn't open a second one.
      return await desktop.chooseFiles(question).finally(() => cover(false));
    } catch (error) {
      warn('Sistemin dosya penceresi açılamadı; programın kendi penceresi kullanılıyor.', error);
      return browse();
    }
  }
  async function messageBox(options: Parameters<Dialogs['messageBox']>[0]): Promise<number> {
    // Without a cancelButton the last button counts: of three buttons, index 2.
    const { title, message, detail, cancelButton = options.buttons.length - 1 } = options;
    try {
      return await ask(title, (page) => page.callShell<number>('shellMessage', options), cancelButton);
    } catch (error) {
      if (!(error instanceof NoBrowserError)) throw error;
      const body = detail ? `${message}\n\n${detail}` : message;
      // Written out before the alert, so the message is not lost if that fails too.
      process.stderr.write(`${title}\n${body}\n`);
      await desktop
        .alert({ title, body })
        .catch((failure) => warn('Sistemin ileti kutusu açılamadı.', failure));
      // The system's box offers no choice of buttons, so the question counts as cancelled.
      return cancelButton;
    }
  }

  return {
    openFiles: ({ title, filters, multiple }) =>
      choose({ kind: multiple ? 'open-many' : 'open', title, filters, folder: startDir, name: '' }),
    async saveFile({ title, filters, defaultPath }) {
      // An empty list leaves path undefined, which becomes null for the caller.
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
    messageBox,
  };
}
