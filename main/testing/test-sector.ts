/*
 * Builds made-up sector statistics, wraps them as the JSON text of a sector file and lets the next
 * file dialog pick that file. A test goes through the three in this order, and must queue the file
 * before it calls what opens the dialog.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestCore, testFolder } from './test-core.ts';

/**
 * Order matters: `['1', '2', '3']` becomes `altCeyrek` 1, `medyan` 2 and `ustCeyrek` 3.
 */
type Quartiles = readonly [lower: string, median: string, upper: string];

/** A set of made-up statistics as a sector file holds it. */
export const testSectorSet = (metrics: Readonly<Record<string, Quartiles>>, fields: object = {}) => ({
  nace: '46',
  duzey: 'bolum',
  ad: 'Toptan ticaret',
  yil: 2024,
  olcek: 'tum',
  oranlar: Object.fromEntries(
    Object.entries(metrics).map(([code, [altCeyrek, medyan, ustCeyrek]]) => [
      code,
      { altCeyrek, medyan, ustCeyrek },
    ]),
  ),
  ...fields,
});

/**
 * `kaynak` overrides single fields of the source, while `setler` is written as given.
 */
export const testSectorFile = (setler: readonly object[], kaynak: object = {}): string =>
  JSON.stringify({
    bicim: 'zv-sektor-verisi',
    surum: 1,
    aciklama: 'Gerçek veri değildir.',
    kaynak: {
      ad: 'Deneme',
      yayinci: 'Deneme',
      yil: 2024,
      dosyaAdi: 'deneme.xlsx',
      erisimTarihi: '2026-01-05',
      durum: 'yuklendi',
      not: '',
      ...kaynak,
    },
    setler,
  });

/** Answers the next file dialog with a file of this content. */
export function pickSectorFile({ shell }: TestCore, content: string): void {
  const path = join(testFolder(), 'sektor.json');
  writeFileSync(path, content);
  shell.picks.push([path]);
}
