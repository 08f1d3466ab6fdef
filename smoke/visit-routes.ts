import { join } from 'node:path';
import type { MainWindow } from '#shell/types.ts';
import { GECICI_SERIT, geciciSirketiBirak, geciciSirketSec } from './company-picker.ts';
import type { PageProbe } from './page-scripts.ts';
import { afterPaint, capturePng, probePage, type Readiness, settle, waitUntil } from './probes.ts';
import { scanBadText, type TextFinding } from './text/bad-text.ts';
import { type TechnicalNames, type TermFinding, teknikMetinBul, yasakliTerimBul } from './text/terms.ts';

const TEMPORARY = 'gecici:';
/** A failed read says so in a notice of the kit. */
const FAILED_READS = `[...document.querySelectorAll('[data-testid="sorgu-hatasi"]')].map((notice) => notice.innerText)`;
const LOADED = `!document.querySelector('#icerik :is([aria-busy="true"], [data-slot="skeleton"])')`;

export interface RouteVisit extends Omit<PageProbe, 'values'> {
  route: string;
  file: string;
  bytes: number;
  sha256: string;
  notFound: boolean;
  /** What the screen couldn't read. */
  failedReads: string[];
  consoleErrors: readonly string[];
  badText: TextFinding[];
  windowSize: { width: number; height: number };
  hash: string;
  readiness: Readiness;
  terms: TermFinding[];
  /** Only for a screen of the temporary company. */
  geciciSerit?: boolean;
}

interface VisitOptions {
  dataDir: string;
  /** Grows while the window reports errors. */
  consoleErrors: readonly string[];
  filePrefix: string;
  /** What no screen may show. */
  names?: TechnicalNames;
  onVisit?(visit: RouteVisit, position: number, visits: readonly RouteVisit[]): void;
}

/** The route of an item, and how far down it is to be scrolled. */
const partsOf = (item: string) => item.replace(TEMPORARY, '').split('@');
const pathOf = (route = '/') => decodeURI(route.split('?')[0] ?? '');

export function visitProblems(visit: RouteVisit): string[] {
  const problems: string[] = [];
  if (visit.screen !== 'ana') problems.push('ana ekran görünmedi');
  if (visit.notFound) problems.push('ekran bulunamadı');
  if (!visit.heading) problems.push('ekranın başlığı yok');
  if (pathOf(visit.hash.slice(1)) !== pathOf(partsOf(visit.route)[0]))
    problems.push(`başka bir ekran açıldı (${visit.hash})`);
  if (visit.failedReads.length) problems.push(`okunamadı: ${visit.failedReads.join(' ')}`);
  if (visit.consoleErrors.length) problems.push(`${visit.consoleErrors.length} konsol hatası`);
  if (visit.badText.length) problems.push(`${visit.badText.length} metin bulgusu`);
  if (visit.terms.length) problems.push(`${visit.terms.length} terim bulgusu`);
  if (visit.readiness === 'zaman-asimi') problems.push('yükleme bitmedi');
  if (visit.overflowX) problems.push(`ekran yana taşıyor (${visit.scrollWidth} > ${visit.clientWidth})`);
  if (visit.geciciSerit === false) problems.push('geçici şirket şeridi görünmedi');
  return problems;
}

/** Distinct items of a pass get distinct names: what a file name can't hold is written as its code. */
const routeFileName = (item: string) =>
  item.replace(/[^\w-]/g, (char) => (char === '/' ? '.' : `~${char.charCodeAt(0).toString(36)}`));

const goTo = (window: MainWindow, route: string) =>
  window.run(`location.hash = ${JSON.stringify(`#${route}`)}`);

/**
 * Walks a list of screens and notes what each shows: "/yonetim/sirketler", "/analiz@300" scrolled down,
 * "gecici:/veri" in the temporary company.
 */
export async function visitRoutes(
  window: MainWindow,
  items: readonly string[],
  options: VisitOptions,
): Promise<RouteVisit[]> {
  const visits: RouteVisit[] = [];
  let inTemporary = false;
  for (const [position, item] of items.entries()) {
    const temporary = item.startsWith(TEMPORARY);
    if (temporary && !inTemporary) {
      await goTo(window, '/');
      await settle(window, 300, 4000);
      inTemporary = await geciciSirketSec(window);
    } else if (!temporary && inTemporary) inTemporary = !(await geciciSirketiBirak(window));
    const visit = await visitRoute(window, item, options);
    if (temporary) visit.geciciSerit = await window.run<boolean>(GECICI_SERIT);
    visits.push(visit);
    options.onVisit?.(visit, position, visits);
  }
  if (inTemporary) await geciciSirketiBirak(window);
  return visits;
}

async function visitRoute(
  window: MainWindow,
  item: string,
  { dataDir, consoleErrors, filePrefix, names }: VisitOptions,
): Promise<RouteVisit> {
  const [route = '/', scroll = ''] = partsOf(item);
  const errorsBefore = consoleErrors.length;
  await goTo(window, route);
  const settled = await settle(window);
  // A header is ready at once, and a skeleton that stays is as steady as a finished screen.
  const readiness = (await waitUntil(window, LOADED)) ? settled : 'zaman-asimi';
  if (Number(scroll) > 0) {
    await window.run(`document.getElementById('icerik')?.scrollTo(0, ${Number(scroll)})`);
    await afterPaint(window);
  }
  const { values, ...probe } = await probePage(window);
  const shown = `${probe.text}\n${values}`;
  const file = `${filePrefix}${routeFileName(item)}.png`;
  return {
    route: item,
    ...probe,
    file,
    ...(await capturePng(window, join(dataDir, file))),
    text: probe.text.slice(0, 300),
    notFound: probe.text.includes('Ekran bulunamadı'),
    failedReads: await window.run<string[]>(FAILED_READS),
    badText: scanBadText(shown),
    // Form values hold what the user doesn't see, such as the id behind a choice.
    terms: [...teknikMetinBul(probe.text, names), ...yasakliTerimBul(probe.text)],
    readiness,
    windowSize: await window.contentSize(),
    hash: await window.run<string>('location.hash'),
    consoleErrors: consoleErrors.slice(errorsBefore),
  };
}
