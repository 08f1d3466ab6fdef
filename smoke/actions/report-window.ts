/*
 * Gets reports out of the running program, either by pressing the controls of its report window or
 * by calling the operation directly. The window path expects the dialog to be open: it picks the
 * HTML format, sets the comments box, starts the report and then learns of the outcome from the
 * report history. The first entry of that history is taken as the newest, and its file name leads
 * to the saved page on disk.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { call } from '../call.ts';
import { PATIENCE_MS } from '../patience.ts';
import type { Scene } from '../scene/scene.ts';
import { clickSelector, waitForSelector } from './fields.ts';

export const REPORT_WINDOW = '[data-pencere="rapor-al"]';
const HISTORY_POLL_MS = 300;

/** Where a self-check's reports are saved. */
export const savedFile = ({ stage }: Scene, fileName: string): string =>
  join(stage.dataDir, 'smoke-cikti', fileName);

/** What a reader sees of a report's page, on one line. */
export const textOfPage = (html: string): string =>
  html
    .replace(/<style[\s\S]*?<\/style>/g, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/(?:&nbsp;|\s)+/g, ' ');

/** Presses the screen's "Rapor al". */
export async function openReportWindow({ stage }: Scene): Promise<boolean> {
  // The button counts only once it is enabled, so the press can't land on a screen that doesn't
  // offer its report yet.
  const button = '[data-testid="rapor-al"]:not(:disabled)';
  return (
    (await waitForSelector(stage.window, button)) &&
    (await clickSelector(stage.window, button)) &&
    waitForSelector(stage.window, `${REPORT_WINDOW} [data-testid="rapor-al-olustur"]`)
  );
}

/** Saves the open window's report as a page and gives its text; none when no new file came. */
export async function generate(
  scene: Scene,
  withComments: boolean,
  { reportCode, untilTold = false }: { reportCode?: string; untilTold?: boolean } = {},
): Promise<string | null> {
  const { window } = scene.stage;
  const within = (selector: string) => `${REPORT_WINDOW} ${selector}`;
  const history = () => scene.call('rapor.history', { limit: 500, ...(reportCode && { reportCode }) });
  // Counted before anything is pressed, because a longer history is the only sign of a new report:
  // with 3 entries before, the wait below ends at 4.
  const { length: before } = await history();

  const html = within('[data-bicim="html"] [role="radio"]');
  await clickSelector(window, html);
  await waitForSelector(window, `${html}[data-state="checked"]`);
  const comments = within('[data-testid="rapor-al-yorumlar"]');
  const wanted = `${comments}[data-state="${withComments ? 'checked' : 'unchecked'}"]`;
  // The box is pressed only when it stands the other way, since a press on a box already as wanted
  // would turn it over.
  if (!(await window.run(`document.querySelector(${JSON.stringify(wanted)}) !== null`))) {
    await clickSelector(window, comments);
    await waitForSelector(window, wanted);
  }
  await clickSelector(window, within('[data-testid="rapor-al-olustur"]'));

  const deadline = Date.now() + PATIENCE_MS;
  let reports = await history();
  while (reports.length <= before && Date.now() < deadline) {
    await sleep(HISTORY_POLL_MS);
    reports = await history();
  }
  const [newest] = reports;
  if (reports.length <= before || newest?.format !== 'html') return null;
  // The history comes from the program and not from the window, so a caller that goes on to look
  // at the window can also wait for its notice.
  if (untilTold) await waitForSelector(window, within('[data-testid="rapor-al-son"]'));
  try {
    return readFileSync(savedFile(scene, newest.fileName), 'utf8');
  } catch {
    // A file that can't be read gives the same answer as a report that never came.
    return null;
  }
}

/** Has the program save a report without its window; raises the sentence when no file came of it. */
export async function saveReport(
  scene: Scene,
  input: { code: string; format: ReportFormat; params: ReportParams },
  failure: string,
): Promise<Extract<OperationOutput<'rapor.generate'>, { status: 'ok' }>['report']> {
  // Opens the error when the operation itself is refused, for example "PDF rapor üretilemedi"; an
  // accepted call with a status other than ok raises the caller's sentence instead.
  const refused = `${input.format.toUpperCase()} rapor üretilemedi`;
  const result = await call(scene.stage.core, refused, 'rapor.generate', input);
  if (result.status !== 'ok') throw new Error(failure);
  return result.report;
}
