import { normalizeImportText as foldTurkish } from '../../sheets/list-cells.ts';
import type { Cell, Row } from '../../sheets/sheet.ts';
import {
  BOS_ESLEME,
  MUTABAKAT_BASLIK_ESANLAMLILARI,
  MUTABAKAT_LIMITLERI,
  MUTABAKAT_SUTUN_ADLARI,
  MUTABAKAT_SUTUNLARI,
  MUTABAKAT_ZORUNLU_SUTUNLAR,
  type MutabakatEslemesi,
  type MutabakatSutunu,
  OTHER_HEADINGS,
  PAYABLE,
} from './columns.ts';

/** The longest first; equals keep the order of their columns. */
const SYNONYMS = MUTABAKAT_SUTUNLARI.flatMap((key) =>
  MUTABAKAT_BASLIK_ESANLAMLILARI[key].map((synonym) => ({ key, synonym })),
).sort((a, b) => b.synonym.length - a.synonym.length);

/** A heading that is a synonym contains no longer one, so the longest within it decides in every case. */
export function classifyMutabakatHeader(heading: Cell): MutabakatSutunu | null {
  const text = foldTurkish(heading);
  if (OTHER_HEADINGS.test(text)) return null;
  return SYNONYMS.find(({ synonym }) => text.includes(synonym))?.key ?? null;
}

/**
 * What a row names when it is read as headings; of two columns for one key the first. Only the amount payable, which is
 * what the books hold, goes before every other total: a "Toplam Tutar" beside it may be without VAT.
 */
export function mappingOfHeadings(row: Row): MutabakatEslemesi {
  const payable = row.findIndex((heading) => foldTurkish(heading).startsWith(PAYABLE));
  const mapping = { ...BOS_ESLEME, toplam: payable < 0 ? null : payable };
  for (const [column, heading] of row.entries()) {
    const key = classifyMutabakatHeader(heading);
    if (key) mapping[key] ??= column;
  }
  return mapping;
}

const isSatisfied = (mapping: MutabakatEslemesi, key: MutabakatSutunu) =>
  mapping[key] !== null || (key === 'toplam' && mapping.matrah !== null);

const missingKeys = (mapping: MutabakatEslemesi) =>
  MUTABAKAT_ZORUNLU_SUTUNLAR.filter((key) => !isSatisfied(mapping, key));

export interface MutabakatLayout {
  /** From 0. */
  headerRow: number;
  mapping: MutabakatEslemesi;
  matchedCount: number;
}

/** The row of headings: of those that name a date and an amount the one that names the most, the upper of equals. */
export function detectMutabakatLayout(rows: readonly Row[]): MutabakatLayout | null {
  let best: MutabakatLayout | null = null;
  for (const [headerRow, row] of rows.slice(0, MUTABAKAT_LIMITLERI.headerSearchRows.value).entries()) {
    const mapping = mappingOfHeadings(row);
    const matchedCount = Object.values(mapping).filter((column) => column !== null).length;
    if (!missingKeys(mapping).length && matchedCount > (best?.matchedCount ?? 0))
      best = { headerRow, mapping, matchedCount };
  }
  return best;
}

const named = (key: MutabakatSutunu) => `"${MUTABAKAT_SUTUN_ADLARI[key]}"`;

/** What keeps a mapping from being read. */
export function validateMutabakatMapping(mapping: MutabakatEslemesi): string[] {
  const messages = missingKeys(mapping).map(
    (key) => `${key === 'toplam' ? `${named(key)} veya ${named('matrah')}` : named(key)} sütununu seçin.`,
  );
  const taken = new Map<number, MutabakatSutunu>();
  for (const key of MUTABAKAT_SUTUNLARI) {
    const column = mapping[key];
    if (column === null) continue;
    const former = taken.get(column);
    if (former) messages.push(`${named(former)} ve ${named(key)} aynı sütuna eşlendi.`);
    taken.set(column, key);
  }
  return messages;
}
