import { join } from 'node:path';
import type { MainWindow } from '#shell/types.ts';
import { scanBadText, type TextFinding } from './bad-text.ts';
import type { PageProbe } from './page-scripts.ts';
import { capturePng, probePage, settle } from './probes.ts';

export interface RouteVisit extends Omit<PageProbe, 'values'> {
  route: string;
  file: string;
  bytes: number;
  sha256: string;
  notFound: boolean;
  consoleErrors: readonly string[];
  badText: TextFinding[];
  windowSize: { width: number; height: number };
  hash: string;
}

interface VisitOptions {
  dataDir: string;
  /** Grows while the window reports errors. */
  consoleErrors: readonly string[];
  filePrefix: string;
  onVisit(visit: RouteVisit, position: number, visits: readonly RouteVisit[]): void;
}

export function visitProblems(visit: RouteVisit): string[] {
  const problems: string[] = [];
  if (visit.screen !== 'ana') problems.push('ana ekran görünmedi');
  if (visit.notFound) problems.push('ekran bulunamadı');
  if (visit.consoleErrors.length) problems.push(`${visit.consoleErrors.length} konsol hatası`);
  if (visit.badText.length) problems.push(`${visit.badText.length} metin bulgusu`);
  return problems;
}

/** Distinct items of a pass get distinct names: what a file name can't hold is written as its code. */
const routeFileName = (item: string) =>
  item.replace(/[^\w-]/g, (char) => (char === '/' ? '.' : `~${char.charCodeAt(0).toString(36)}`));

/** Walks a list of screens ("/yonetim/sirketler", "/analiz@300" scrolled down) and notes what each shows. */
export async function visitRoutes(
  window: MainWindow,
  items: readonly string[],
  { dataDir, consoleErrors, filePrefix, onVisit }: VisitOptions,
): Promise<RouteVisit[]> {
  const visits: RouteVisit[] = [];
  for (const [position, item] of items.entries()) {
    const [route = '/', scroll = ''] = item.split('@');
    const errorsBefore = consoleErrors.length;
    await window.run(`location.hash = ${JSON.stringify(`#${route}`)}`);
    await settle(window);
    if (Number(scroll) > 0)
      await window.run(
        `document.getElementById('icerik')?.scrollTo(0, ${Number(scroll)});
         new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(() => painted(true))))`,
      );
    const { values, ...probe } = await probePage(window);
    const file = `${filePrefix}${routeFileName(item)}.png`;
    const visit: RouteVisit = {
      route: item,
      ...probe,
      file,
      ...(await capturePng(window, join(dataDir, file))),
      text: probe.text.slice(0, 300),
      notFound: probe.text.includes('Ekran bulunamadı'),
      badText: scanBadText(`${probe.text}\n${values}`),
      windowSize: await window.contentSize(),
      hash: await window.run<string>('location.hash'),
      consoleErrors: consoleErrors.slice(errorsBefore),
    };
    visits.push(visit);
    onVisit(visit, position, visits);
  }
  return visits;
}
