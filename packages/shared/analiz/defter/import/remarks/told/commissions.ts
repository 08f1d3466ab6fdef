// Who sells for others earns the commission alone; who sells his own goods may pay one.

import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../../ordinary-words.ts';
import { numberIn } from '../../headings/cells.ts';
import { type ColumnQuestion, columnQuestion } from '../../headings/column-questions.ts';
import type { BookImportMapping } from '../../headings/columns.ts';
import { type KindColumn, READ_AS_COST, SUMS } from '../../kinds/kind-column.ts';
import { isOrderList } from '../../orders/order-prices.ts';
import { isIncome, isShareOf, isSpent, LARGEST_SHARE, sumIn, sumOfRows } from './column-sums.ts';

/** A card's charges are a cost, and so is what says that it is one. */
const OWN_COST =
  /\b(?:pos|banka|kart\w*|gider\w*|masraf\w*|odenen|platform\w*|site\w*|calisan\w*|personel\w*|isci\w*|kalfa\w*|usta\w*|eleman\w*|sofor\w*)\b/;

export const COMMISSION = /\bkomisyon/;

const SERVICE = /^(?:hizmet|aracilik|danismanlik)(?: (?:bedel|ucret|tutar)i)?$/;

const MOST_EARNED = 0.1;

const MOST_PERCENT = 100;

/** "Müstahsile ödenen" */
export const HANDED_ON = /\w(?:a|e) (?:oden|gonder|aktar|yatir|veril|gec)\w*$/;

/** An agent's premiums and his commission were added up: the list has nothing but both. */
function addedPrice(rows: readonly Row[], columns: readonly KindColumn[]): ColumnQuestion | null {
  const isNamed = ({ heading }: KindColumn) => COMMISSION.test(normalizeImportText(heading));
  const others = columns.filter((one) => !isNamed(one));
  return others.length &&
    others.length < columns.length &&
    columns.every((one) => !one.kind && (isNamed(one) || !one.category))
    ? columnQuestion(
        'Komisyonla birlikte toplanan sütunlar var (toplam {toplam}): {sütunlar}.',
        others,
        'Satış başkası adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçin.',
        sumIn(rows, others),
      )
    : null;
}

/** Whose money it may be: a customer's, or that of whoever insures, carries or owns what an agent sells. */
const OF_AGENT =
  /^(?:musteri|alici|kiraci|kiralayan|ad(?:i)? soyad|sigortali|yolcu|portfoy|gayrimenkul|tasinmaz|daire|konut|konsinye|emanet|mustahsil|uretici|ciftci)|\b(?:police|kasko|dask|sigorta|bilet|emlak|havayolu|acente|malik|konsinye|\w+ sahib)/;

const OF_OWNER =
  /\b(?:konsinye|emanet (?:eden|veren|sahib)|malik|(?:mal|urun|eser|esya) sahib)|^emanet(?:ci)?$/;

/** A bank or a platform keeps its commission of its customer's own sales. */
const OF_OWN_SALES =
  /\b(?:(?:kredi )?kart(?:i|la|li)?|pos|terminal|valor|provizyon|uye is ?yeri|siparis|paket|platform|taksit|misafir|konuk|konaklama|rezervasyon|gece|aidat)\b/;

/** Who names them has bought. */
const OF_SUPPLIERS = /\b(?:tedarikci|taseron|satici)$/;

const OF_PLATFORM =
  /^(?:bsmv$|(?:kargo|kurye)(?: (?:bedel|ucret|tutar)i?)?$|sepet tutar|hesab(?:a|iniza) gec|satici hakedis)/;

/** Whether what is left after a commission may have gone to somebody else. */
function mayBeAgents(all: readonly Row[], headerRow: number): boolean {
  const texts = all.slice(headerRow).flatMap((row) => Array.from(row, normalizeImportText));
  return texts.some((text) => OF_AGENT.test(text)) && !texts.some((text) => OF_OWN_SALES.test(text));
}

/** Whether a bank's or a platform's words stand in a list, and nobody else's whose money it may be. */
export function isOfOwnSales(all: readonly Row[], headerRow: number): boolean {
  const texts = all.slice(headerRow).flatMap((row) => Array.from(row, normalizeImportText));
  const isNamed = (...names: readonly RegExp[]) => texts.some((text) => names.some((one) => one.test(text)));
  // "Hesaba Geçen" came to its own account.
  const isHandedOn = texts.some((text) => HANDED_ON.test(text) && !OF_PLATFORM.test(text));
  return isNamed(OF_OWN_SALES, OF_PLATFORM) && !isNamed(OF_AGENT, OF_OWNER, OF_SUPPLIERS) && !isHandedOn;
}

/** Who sells for others earns the commission alone; who sells his own goods may pay one. */
export function commissionDoubt(
  all: readonly Row[],
  headerRow: number,
  { expenseAmount = -1 }: BookImportMapping,
  columns: readonly KindColumn[],
): ColumnQuestion | null {
  const rows = all.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  if (cellText(all[headerRow]?.[expenseAmount]) !== SUMS.spent) return addedPrice(rows, columns);
  // Every seller pays his marketplace.
  if (isOrderList(all[headerRow] ?? [])) return null;
  // A dealer's "Hizmet bedeli" beside prices that are many times as much.
  const isService = (one: KindColumn) =>
    SERVICE.test(normalizeImportText(one.heading)) &&
    columns.some((whole) =>
      rows.every((row) => numberIn(row, one.column).lte(numberIn(row, whole.column).times(MOST_EARNED))),
    );
  const isNamed = (one: KindColumn) => COMMISSION.test(normalizeImportText(one.heading)) || isService(one);
  const sold = columns.filter((one) => isIncome(one) && !isNamed(one));
  // Of whom shipping is kept back besides, he has sold goods of his own, unless the list names their owner.
  const isShipped =
    columns.some((one) => isSpent(one) && /^kargo\b/.test(normalizeImportText(one.heading))) &&
    !(all[headerRow] ?? []).some((heading) => OF_OWNER.test(normalizeImportText(heading))) &&
    !rows.some((row) => row.some((cell) => /\bkonsinye\b/.test(normalizeImportText(cell))));
  const isOfAgent = !isShipped && mayBeAgents(all, headerRow);
  const isProven = ({ isProven, heading }: KindColumn) => isProven === true || heading.endsWith(READ_AS_COST);
  const commissions = columns.filter(
    (one) =>
      // A discount was never sold, and nobody earned it.
      !one.isReturned &&
      (!isProven(one) || (isOfAgent && isNamed(one))) &&
      !OWN_COST.test(normalizeImportText(one.heading.replace(READ_AS_COST, ''))) &&
      sold.some((whole) => whole !== one && (isNamed(one) || isShareOf(rows, one.column, whole.column))),
  );
  // Where an airline's part and the agent's make the price, neither of them was counted.
  const unread = (all[headerRow] ?? []).flatMap((heading, column) =>
    (SERVICE.test(normalizeImportText(heading)) ||
      /^komisyon\b(?! orani)/.test(normalizeImportText(heading))) &&
    !columns.some((one) => one.column === column) &&
    rows.some((row) => numberIn(row, column).gt(MOST_PERCENT)) &&
    sold.some((whole) => rows.every((row) => numberIn(row, column).lte(numberIn(row, whole.column))))
      ? [{ column, heading: cellText(heading), kind: 'gelir' as const, category: null }]
      : [],
  );
  if (!commissions.length) commissions.push(...unread);
  const earned = columns.filter((one) => isIncome(one) && isNamed(one));
  // The price that was paid for a client is no cost of who earns a part of it.
  const isPriceOf = (whole: KindColumn) => (one: KindColumn) =>
    rows.some((row) => !numberIn(row, one.column).isZero()) &&
    rows.every(
      (row) =>
        numberIn(row, one.column).isZero() || numberIn(row, one.column).lt(numberIn(row, whole.column)),
    );
  if (!sold.length && !commissions.length)
    commissions.push(
      ...earned.filter((one) => columns.some((whole) => isSpent(whole) && isPriceOf(whole)(one))),
    );
  // What somebody gets of each price, and the most of it, is his: a wholesaler's goods are bought.
  const handedOn = columns.filter((one) => {
    const text = normalizeImportText(one.heading);
    const [all, own] = [sumOfRows(rows, sold), sumOfRows(rows, [one])];
    return (
      isSpent(one) &&
      HANDED_ON.test(text) &&
      !isOrdinaryCost(text) &&
      own.gt(all.times(LARGEST_SHARE)) &&
      own.lte(all)
    );
  });
  if (handedOn.length && !commissions.length)
    return columnQuestion(
      'Satışın çoğu başkasına ödenmiş görünüyor (toplam {toplam}): {sütunlar}.',
      handedOn,
      'Satış onun adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
      sumIn(rows, handedOn),
    );
  return rows.some((row) => commissions.some(({ column }) => !numberIn(row, column).isZero()))
    ? columnQuestion(
        'Satışın payı görünen sütun var (toplam {toplam}): {sütunlar}.',
        commissions,
        'Satış başkası adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
        sumIn(rows, commissions),
      )
    : null;
}
