// Above or below a statement's movements stands with what it begins or ends: a proof that they are whole.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { isTotalLabel, TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { ownerOf } from './account-lines.ts';
import type { LedgerLine, RowRules } from './rows.ts';

/** "Son Bakiye: 800,00", "Önceki dönem bakiyesi"; what is due or may be owed is another figure. */
const BALANCE = /\bbakiye(si|niz|miz|ni|nizi|mizi)?\b/;
const OTHER = /\b(vade|geciken|limit|risk|ortalama|ort|cek|senet|siparis|teminat|irsaliye|toplam borc)/;
const OPENS = /\b(onceki|evvelki|gecen|gecmis|devir|devreden|acilis|basi)\b/;
const AMOUNT =
  /(?<![\d.,/])\d{1,3}(?:[. ]\d{3})*(?:,\d{1,2})?(?![\d./])|(?<![\d.,/])\d+(?:[.,]\d{1,2})?(?![\d./])/g;

/** Above the headings, beside an amount. */
const CARRIED = /^(devir|devreden|devreden tutar|nakli yekun)$/;

/** "Dönem: 2025 Devir: 500,00" */
const WITHIN = /\bdev(?:[iİ]r|reden)\s*:\s*\d/i;

/** "950,00 TL borç bakiyesi" */
const IN_LIRA = /(?<![\d.,])(\d[\d.]*(?:,\d{1,2})?) ?(?:TL|₺|TRY)/g;

const minorOf = (cell: Row[number]): number => {
  const { value } = readNumber(cell);
  return value ? Math.round(Math.abs(value.toNumber()) * 100) : 0;
};

/** The one figure that a row calls a balance. "Devir 500,00 TL" may as well be a line's text. */
function statedIn(row: Row, isAbove: boolean): { label: string; minor: number } | null {
  const carried = row.findIndex(
    (cell) =>
      typeof cell === 'string' && (/^(devir|devreden)\b.*\d/.test(foldText(cell)) || WITHIN.test(cell)),
  );
  if (carried >= 0) {
    const text = cellText(row[carried]);
    const label = text.slice(Math.max(text.search(WITHIN), 0));
    const [minor, another] = (label.match(AMOUNT) ?? []).map(minorOf).filter(Boolean);
    if (minor && !another) return { label, minor };
  }
  const isStated = (text: string) => BALANCE.test(text) || (isAbove && CARRIED.test(text));
  const at = row.findIndex((cell) => typeof cell === 'string' && isStated(foldText(cell)));
  const text = cellText(row[at]);
  if (at < 0 || OTHER.test(foldText(text))) return null;
  const behind = text.slice(text.search(/bak[iİ]ye/i));
  const inLira = Array.from(text.matchAll(IN_LIRA), ([, amount = '']) => amount);
  const within = (behind.match(AMOUNT) ?? inLira).map(minorOf).filter(Boolean);
  // Several figures may stand in one row, each behind its name.
  const next = minorOf(row.slice(at + 1).find((cell) => cellText(cell)));
  const beside = next ? [next] : row.flatMap((cell, column) => (column === at ? [] : minorOf(cell) || []));
  const [minor, another] = new Set(within.length ? within : beside);
  return minor && another === undefined ? { label: text, minor } : null;
}

/** The balance beside an account's total, where its movements don't come to that: they went on from an earlier one. */
export function* totalBalanceDoubt(
  rows: readonly Row[],
  { headerRow, currency }: Pick<RowRules, 'headerRow' | 'currency'>,
  lines: readonly LedgerLine[],
  balanceIn: (row: Row) => number | null,
): Steps<string | null> {
  const ofRow = new Map(lines.map((line) => [line.rowNo, line]));
  const nets = new Map<string, number>();
  let [all, last, doubt] = [0, '', null as string | null];
  for (const line of lines) {
    if (line.rowNo > headerRow + 1) continue;
    const key = ownerOf(line);
    nets.set(key, (nets.get(key) ?? 0) + netOf(line));
    all += netOf(line);
  }
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    if (at <= headerRow || doubt) return;
    const line = ofRow.get(at + 1);
    if (line) {
      last = ownerOf(line);
      nets.set(last, (nets.get(last) ?? 0) + netOf(line));
      all += netOf(line);
    } else if (last && row.some(isTotalLabel)) {
      const balance = balanceIn(row);
      const fits = [nets.get(last) ?? 0, all].some(
        (net) => Math.abs(Math.abs(net) - (balance ?? 0)) <= TOLERATED_MINOR,
      );
      if (balance && !fits)
        doubt = `${at + 1}. satırdaki toplamın bakiyesi ${formatMoneyMinor(balance, currency)}, okunan hareketlerinki ise ${formatMoneyMinor(Math.abs(nets.get(last) ?? 0), currency)}. Açılış bakiyesi ya da bazı hareketler eksik olabilir.`;
    }
  });
  return doubt;
}

const netOf = ({ debitMinor, creditMinor }: LedgerLine) => Number(debitMinor - creditMinor);

/** What a statement of one account says of its balance, where its movements don't come to that. */
export function balanceDoubt(
  rows: readonly Row[],
  { headerRow, currency }: Pick<RowRules, 'headerRow' | 'currency'>,
  lines: readonly LedgerLine[],
): string | null {
  const [first] = lines;
  const isOne = lines.every(
    (line) => line.accountCode === first?.accountCode && line.counterpartyCode === first.counterpartyCode,
  );
  if (!first || !isOne) return null;
  const used = new Set(lines.map(({ rowNo }) => rowNo));
  const nets = lines.map(({ rowNo, debitMinor, creditMinor }) => ({
    rowNo,
    net: Number(debitMinor - creditMinor),
  }));
  const sumUntil = (last: number) =>
    nets.reduce((sum, { rowNo, net }) => (rowNo <= last ? sum + net : sum), 0);
  const total = sumUntil(rows.length);
  for (const [at, row] of rows.entries()) {
    const stated = at === headerRow || used.has(at + 1) ? null : statedIn(row, at < headerRow);
    if (!stated) continue;
    const opens =
      OPENS.test(foldText(stated.label)) &&
      nets.every(({ rowNo }) => rowNo > at + 1 || rowNo === headerRow + 1);
    const fits = opens
      ? nets.some(({ net }) => Math.abs(net) === stated.minor)
      : [total, sumUntil(at + 1)].some((sum) => Math.abs(Math.abs(sum) - stated.minor) <= 1);
    if (!fits)
      return `Dosyada "${stated.label}" için ${formatMoneyMinor(stated.minor, currency)} yazıyor, okunan hareketlerin bakiyesi ise ${formatMoneyMinor(Math.abs(total), currency)}. Açılış bakiyesi ya da bazı hareketler eksik olabilir.`;
  }
  return null;
}
