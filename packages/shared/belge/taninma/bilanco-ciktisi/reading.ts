import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, moneyEquals, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import { isContraItem, sideOfItem, statementLine } from '../kalemler/statement-line.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';

/** An item as the balance sheet prints it. */
export interface PrintedItem {
  code: string;
  name: string;
  amount: Decimal;
}

export interface PrintoutReading {
  lines: ParsedMizanLine[];
  uyarilar: string[];
  aktifToplam: Decimal;
  pasifToplam: Decimal;
}

/** Fewer coded items stand in other documents too. */
const FEWEST_ITEMS = 8;

/** A contra item lowers its side, whether it is printed with a minus or without. */
const signedAmount = ({ code, name, amount }: PrintedItem) =>
  isContraItem(code, name) ? amount.abs().negated() : amount;

/** The trial-balance line of an item; none for an account that stands in no balance sheet. */
export function signedLine(
  rowNo: number,
  code: string,
  name: string,
  amount: Decimal,
): { isAsset: boolean; line: ParsedMizanLine } | null {
  if (!/^[1-5]/.test(code)) return null;
  const side = sideOfItem(code, amount.isNegative());
  const printedName = name.replace(/\s+/g, ' ').trim();
  return { isAsset: /^[12]/.test(code), line: statementLine(rowNo, code, printedName, side, amount) };
}

export const totalsWarning = (aktif: Decimal, pasif: Decimal): string | null =>
  moneyEquals(aktif, pasif, SUBTOTAL_TOLERANCE.value)
    ? null
    : `Bilanço çıktısında aktif (${formatTRY(aktif)}) ile pasif (${formatTRY(pasif)}) toplamları eşleşmiyor; belgenin tamamının okunduğundan emin olun.`;

/** Turns the items of a printout into lines; none when they are too few for a balance sheet. */
export function readItems(items: Iterable<PrintedItem>): PrintoutReading | null {
  const lines: ParsedMizanLine[] = [];
  const uyarilar: string[] = [];
  const seen = new Set<string>();
  let aktifToplam = ZERO;
  let pasifToplam = ZERO;
  for (const item of items) {
    const amount = signedAmount(item);
    const signed = signedLine(lines.length + 1, item.code, item.name, amount);
    if (!signed) continue;
    const { isAsset, line } = signed;
    if (seen.has(line.accountCode))
      uyarilar.push(
        `"${line.accountCode} ${line.accountName}" birden çok satırda göründü; tutarlar toplandı.`,
      );
    seen.add(line.accountCode);
    lines.push(line);
    if (isAsset) aktifToplam = aktifToplam.plus(amount);
    else pasifToplam = pasifToplam.plus(amount);
  }
  if (lines.length < FEWEST_ITEMS) return null;
  const warning = totalsWarning(aktifToplam, pasifToplam);
  if (warning) uyarilar.push(warning);
  return { lines, uyarilar, aktifToplam: toMoney(aktifToplam), pasifToplam: toMoney(pasifToplam) };
}
