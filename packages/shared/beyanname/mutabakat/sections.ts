// Lists part returned and cancelled invoices from the others by headings among their rows.
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { dayOf } from './read-invoice.ts';

/** What stands in a row without a day as its only words, beside its number and sums. */
export function onlyText(row: Row, day: number | null): string {
  let only = '';
  for (const cell of row) {
    if (typeof cell !== 'string' || !/\p{L}/u.test(cell) || (/^\W*\d/.test(cell) && readNumber(cell).value))
      continue;
    // The sum of its rates repeats what stands in one of their columns.
    if (only && cellText(cell) !== only) return '';
    only = cellText(cell);
  }
  return only && !dayOf(row[day ?? -1]) ? only : '';
}

export type Section = 'diger' | 'iade' | 'iptal' | 'fatura';
/** Of folded texts that stand alone in their row, above those whom they concern: "2) Satış İadeleri", "İptal Faturalar (3)" */
const SECTIONS: readonly (readonly [Section, RegExp])[] = [
  // "Faturalanmamış İrsaliyeler"
  ['diger', /\b(proforma|irsaliye|siparis|teklif|tahsilat|tediye|odeme|dekont)(l[ae]r|l[ae]ri|si)?$/],
  ['iade', /\biade(si|ler|leri)?\b/],
  ['iptal', /\biptal(ler|leri)?\b/],
  ['fatura', /\bfatura|^(e )?(satis|alis|arsiv|gelir|gider)(l[ae]r)?$/],
];
/** Nor "İadeler ve iptaller hariç" or a sentence below the list. */
const NO_SECTION =
  /\b(haric|dahil\w*|yok\w*|degil\w*|sartlari|kosul\w*|hakki|suresi|toplam\w*|tutar\w*|adedi|sayisi|vergi|kdv|ve)\b/;
const MOST_WORDS = 6;

export function sectionOf(row: Row, day: number | null): Section | null {
  const text = normalizeImportText(onlyText(row, day));
  if (!text) return null;
  const section = SECTIONS.find(([, words]) => words.test(text))?.[0] ?? null;
  const isTitle = section === 'fatura' || (!NO_SECTION.test(text) && text.split(' ').length <= MOST_WORDS);
  return isTitle ? section : null;
}

/** "Önceki aydan devir" */
export const CARRIED = /^(\w+ ){0,2}(devir|devreden|nakil|nakli yekun)( (toplam|tutar|bakiye))?$/;
