/*
 * Checks what a schema of single fields cannot: that the stated source agrees with the sets, that
 * no set is repeated, and that each set's level, metric codes and quartile order are right.
 * Findings go to the given context with the path of the faulty place, and checking goes on after
 * each unless the context itself throws.
 */
import type { z } from 'zod';
import { issueAt } from '../../contracts/rules/issue-at.ts';
import type { NaceLevel } from './dataset.ts';
import { SECTOR_METRIC_CODES, type SectorStatsText, statOrder } from './metrics.ts';

interface SectorSet {
  nace: string;
  duzey: NaceLevel;
  yil: number;
  olcek: string;
  oranlar: Record<string, SectorStatsText>;
}

interface SectorData {
  kaynak: {
    durum: 'yuklenmedi' | 'yuklendi';
    dosyaAdi?: string | null | undefined;
    erisimTarihi?: string | null | undefined;
  };
  setler: SectorSet[];
}

/** Numbers come from a named primary source only, and each set once. */
export function checkSectorData({ kaynak, setler }: SectorData, issues: z.RefinementCtx): void {
  if (!setler.length) {
    if (kaynak.durum !== 'yuklenmedi')
      issueAt(issues, ['kaynak', 'durum'], 'Set yokken kaynak durumu "yuklenmedi" olmalıdır.');
    // Without sets there are no numbers to trace, so file name and access date are not asked for.
    return;
  }
  if (kaynak.durum !== 'yuklendi')
    issueAt(issues, ['kaynak', 'durum'], 'Set varken kaynak durumu "yuklendi" olmalıdır.');
  if (!kaynak.dosyaAdi || !kaynak.erisimTarihi)
    issueAt(
      issues,
      ['kaynak'],
      'Sektör verisinin birincil dosya adı ve erişim tarihi yazılmalıdır (sayı yalnız birincil kaynaktan gelir).',
    );
  const seen = new Set<string>();
  for (const [i, set] of setler.entries()) {
    checkLevel(set, i, issues);
    const { nace, yil, olcek } = set;
    // The level is left out of the key because the NACE code already settles it. The second
    // "46|2024|…" of the same scale is reported at its own index; the first is not.
    const key = [nace, yil, olcek].join('|');
    if (seen.has(key))
      issueAt(issues, ['setler', i], `NACE ${nace}, ${yil}, ${olcek} seti iki kez yazılmış.`);
    seen.add(key);
    checkMetrics(set, i, issues);
  }
}

/**
 * "C" calls for kisim and "46" for bolum. Whatever is not a single letter from A to U counts as a
 * division here, so the code's form must have been checked before.
 */
function checkLevel({ nace, duzey }: SectorSet, i: number, issues: z.RefinementCtx): void {
  // Sections of NACE Rev. 2 are single letters, its divisions two digits.
  const expected = /^[A-U]$/.test(nace) ? 'kisim' : 'bolum';
  if (duzey !== expected)
    issueAt(issues, ['setler', i, 'duzey'], `NACE ${nace} için düzey ${expected} olmalıdır.`);
}

function checkMetrics({ oranlar }: SectorSet, i: number, issues: z.RefinementCtx): void {
  for (const [code, stats] of Object.entries(oranlar)) {
    const path = ['setler', i, 'oranlar', code];
    if (!SECTOR_METRIC_CODES.includes(code)) issueAt(issues, path, `Tanımsız oran kodu: ${code}.`);
    if (!statOrder(stats)) issueAt(issues, path, `${code}: alt çeyrek ≤ medyan ≤ üst çeyrek sırası bozuk.`);
  }
}
