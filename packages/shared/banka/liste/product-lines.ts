// What the DBS and letter-of-credit lists share: each line becomes a product, and only once.
import { valueKey } from '../../text/folding.ts';
import { importTotalsByCurrency } from './cells.ts';
import type { ImportKind, ImportLineStatus } from './vocabulary.ts';

export const LONGEST_TEXT = 180;

export interface ProductLine {
  key: string;
  sheet: string;
  sourceRow: number;
  bank: string;
  bankId: string | null;
  /** The day, else what its cell holds. */
  due: string;
  amountMinor: number | null;
  /** What the amount's cell holds. */
  amount: string;
  currency: string;
  vendor: string;
  reference: string;
  problems: string[];
}

export const problemsOf = (...checks: (readonly [failed: boolean, problem: string])[]): string[] =>
  checks.filter(([failed]) => failed).map(([, problem]) => problem);

/** A line's key tells its content and which occurrence of it the line is, never where it stands. */
function withImportKeys(kind: string, lines: readonly ProductLine[]) {
  const occurrences = new Map<string, number>();
  return lines.flatMap(({ bankId, amountMinor, ...line }) => {
    if (line.problems.length || !bankId || !amountMinor) return [];
    const identity = [
      kind,
      bankId,
      line.due,
      amountMinor,
      line.currency,
      valueKey(line.vendor || line.reference),
    ].join('|');
    const occurrence = (occurrences.get(identity) ?? 0) + 1;
    occurrences.set(identity, occurrence);
    return { ...line, bankId, amountMinor, importKey: `${identity}#${occurrence}`, repeated: occurrence > 1 };
  });
}

export function planProductImport(
  kind: ImportKind,
  read: readonly ProductLine[],
  excludedKeys: readonly string[],
  storedAmong: (importKeys: string[]) => ReadonlySet<string>,
) {
  const excluded = new Set(excludedKeys);
  const candidates = withImportKeys(
    kind,
    read.filter(({ key }) => !excluded.has(key)),
  );
  const stored = storedAmong(candidates.map(({ importKey }) => importKey));
  const byKey = new Map(candidates.map((candidate) => [candidate.key, candidate]));
  const fresh = candidates.filter(({ importKey }) => !stored.has(importKey));
  const lines = read.map((line): ProductLine & { status: ImportLineStatus; repeated: boolean } => {
    const candidate = byKey.get(line.key);
    if (excluded.has(line.key)) return { ...line, problems: [], status: 'cikarildi', repeated: false };
    if (!candidate) return { ...line, status: 'hata', repeated: false };
    return {
      ...line,
      status: stored.has(candidate.importKey) ? 'daha_once_yuklenmis' : 'yeni',
      repeated: candidate.repeated,
    };
  });
  const count = (wanted: ImportLineStatus) => lines.filter(({ status }) => status === wanted).length;
  return {
    lines,
    fresh,
    totals: importTotalsByCurrency(fresh),
    summary: {
      newCount: fresh.length,
      duplicateCount: count('daha_once_yuklenmis'),
      errorCount: count('hata'),
      excludedCount: count('cikarildi'),
      repeatedCount: fresh.filter(({ repeated }) => repeated).length,
    },
  };
}
