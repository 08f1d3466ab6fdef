// What a column is may be told by its cells alone: who names none "Açıklama" or "Tür" has them all the same.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { SHOP } from '../headings/party-headings.ts';
import { OF_MONTH } from '../kinds/words.ts';

/** Spares the other cells of a long list from being written anew. */
const MAYBE_DIRECTION = /sat|al|ver|gel|gid|tah|[öo]d|ted/i;
const DIRECTION =
  /^(?=.*\b(?:(satis|verilen|giden|tahsilat|gelir)|gider|alis|alim|alinan|gelen|odeme|tediye)\b)(?:(?:satis|verilen|giden|tahsilat|gelir|gider|alis|alim|alinan|gelen|odeme|tediye|satin|mal|hizmet|toptan|perakende|e|arsiv|iade|fatura\w*)(?: |$))+$/;

/** A column that has both "Satış Faturası" and "Alış Faturası" tells the kind, whatever its heading says. */
export function withDirection(rows: readonly Row[], mapping: BookImportMapping): BookImportMapping {
  if (mapping.kind !== undefined) return mapping;
  const sides = [new Set<number>(), new Set<number>()] as const;
  for (const row of rows)
    for (const [column, cell] of row.entries()) {
      if (typeof cell !== 'string' || !MAYBE_DIRECTION.test(cell) || column === mapping.description) continue;
      const told = DIRECTION.exec(normalizeImportText(cell));
      if (told) sides[told[1] ? 0 : 1].add(column);
    }
  const kind = [...sides[0]].find((column) => sides[1].has(column));
  return kind === undefined ? mapping : { ...mapping, kind };
}

const SAYS_HOW =
  /\b(?:kart|sekil|sekli|blok|yontem\w*|odeme|banka|hesap|durum\w*|plaka|il|ilce|sehir|birim|kullanici|sube|sofor\w*|surucu|kasiyer|vardiya)\b/;

/** Beside a name other texts may be an address or an office. */
export const SAYS_WHAT =
  /^(?:\w+ )?aciklama(?:si|lari)?$|^(?:(?:yapilan|verilen) )?(?:islem|is|konu|detay|not|kalem|neden|sebep|gider|gelir|masraf|harcama|(?:mal |urun )?hizmet|mal(?:in)?|malzeme|urun|icerik|cins)(?:i|lar|ler)?(?: (?:adi|kalemi|cinsi|detayi))?$|^ne(?:ye| icin\w*| alindi)?$/;

/** Without a column of descriptions a list's only other texts say what the money was for, or those whose heading does. */
export function withText(rows: readonly Row[], headings: Row, mapping: BookImportMapping): BookImportMapping {
  const { description, counterparty, vat, expenseCategory } = mapping;
  if ([description, expenseCategory].some((column) => column !== undefined)) return mapping;
  const isNamed = [counterparty, vat].some((column) => column !== undefined);
  const used = new Set(Object.values(mapping));
  // "Satış" and "Ödeme" beside a shop.
  const isOfCard = headings.some((heading) => SHOP.test(normalizeImportText(heading)));
  const saysHow = (text: string) => SAYS_HOW.test(text) || (isOfCard && /^islem(?:ler)?$/.test(text));
  const texts = headings.flatMap((heading, column) => {
    const cells = rows.flatMap((row) => cellText(row[column]) || []);
    const isText = cells.length > 0 && cells.every((cell) => !readNumber(cell).value && !readDate(cell));
    const text = normalizeImportText(heading);
    return text &&
      isText &&
      !used.has(column) &&
      (isNamed ? SAYS_WHAT : /^/).test(text) &&
      !saysHow(text) &&
      !OF_MONTH.test(text)
      ? [column]
      : [];
  });
  const headed = (named: RegExp) =>
    texts.filter((column) => named.test(normalizeImportText(headings[column])));
  // On a card's statement the shop says what was bought, whatever else stands beside it.
  const what = [SAYS_WHAT, SHOP].map(headed).find((columns) => columns.length) ?? [];
  const [only, another] = texts.length > 1 ? what : texts;
  return only === undefined || another !== undefined ? mapping : { ...mapping, description: only };
}
