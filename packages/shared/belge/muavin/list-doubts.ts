// What a list says of itself that its amounts can't tell: only the user knows whether they were read as they are meant.
import type { Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { formatInteger } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { countPrintedTwice, movedAboveOthers } from './repeated-lines.ts';
import type { LedgerLine, RowRules } from './rows.ts';

const THOUSANDS = /\b(bin|milyon) ?(tl|try|lira|turk lirasi)\b/;

/** A column of what each account began with, which none of its lines holds: "2024 Devir". */
function openingColumn(rows: readonly Row[], { headerRow, mapping }: RowRules, lines: readonly LedgerLine[]) {
  const used = Object.values(mapping);
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    if (used.includes(column) || !/\b(devir|devreden|onceki|acilis)\b/.test(foldText(heading))) return false;
    return lines.some(({ rowNo }) => readNumber(rows[rowNo - 1]?.[column]).value?.isZero() === false);
  });
}

const INVOICED = /\b(fatura|satis|alis|iade)/;
const PAID = /\b(tahsil|odeme|odendi|havale|eft|cek|senet|dekont|makbuz|virman)/;

/** Whether one column calls some of a list's rows invoices and others payments. */
function namesPayments(rows: readonly Row[], lines: readonly LedgerLine[]): boolean {
  const kinds = new Map<number, Set<'fatura' | 'odeme'>>();
  for (const { rowNo } of lines)
    for (const [column, cell] of (rows[rowNo - 1] ?? []).entries()) {
      const text = typeof cell === 'string' && /\p{L}/u.test(cell) ? foldText(cell) : '';
      const [isInvoice, isPayment] = [INVOICED.test(text), PAID.test(text)];
      if (isInvoice === isPayment) continue;
      const own = kinds.get(column) ?? new Set();
      kinds.set(column, own.add(isInvoice ? 'fatura' : 'odeme'));
    }
  return [...kinds.values()].some((own) => own.size > 1);
}

const VAT_RATES = [1, 8, 10, 18, 20];

/** The heading of the VAT that an invoice list has beside its amounts, where these are what it is reckoned of. */
function vatBeside(rows: readonly Row[], { headerRow, mapping }: RowRules): string | undefined {
  const numberIn = (row: Row, column: number) => Math.abs(readNumber(row[column]).value?.toNumber() ?? 0);
  const { amount = -1 } = mapping;
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    if (column === amount || !/\bkdv\b/.test(foldText(heading))) return false;
    const taxed = rows.slice(headerRow + 1).filter((row) => numberIn(row, column) && numberIn(row, amount));
    const isOnTop = (row: Row) =>
      VAT_RATES.some((rate) => Math.abs(numberIn(row, column) - (numberIn(row, amount) * rate) / 100) < 0.02);
    return taxed.length > 0 && taxed.filter(isOnTop).length * 2 > taxed.length;
  });
}

export function* listDoubts(
  rows: readonly Row[],
  rules: RowRules,
  lines: readonly LedgerLine[],
  hasOpenings: boolean,
): Steps<string[]> {
  const { headerRow, mapping, fallbackAccountCode } = rules;
  const isList = fallbackAccountCode !== undefined && mapping.amount !== undefined;
  const isOneSided =
    !lines.some(({ debitMinor }) => debitMinor) || !lines.some(({ creditMinor }) => creditMinor);
  const paidWithoutSide = isList && mapping.side === undefined && isOneSided && namesPayments(rows, lines);
  const vat = isList && vatBeside(rows, rules);
  const title = rows.slice(0, headerRow).flatMap((row) => row.map((cell) => foldText(cellText(cell))));
  const printedTwice = yield* countPrintedTwice(lines);
  const unread = hasOpenings ? undefined : openingColumn(rows, rules, lines);
  const above = movedAboveOthers(lines);
  return [
    paidWithoutSide &&
      'Listede faturaların yanında ödemeler de var, ama tutarların işareti ve yönü yok; hepsi aynı tarafa yazılıyor. Ödemeleri eksi yazın ya da "Tutarın yönü" sütununu seçin.',
    vat &&
      `Seçilen tutarlar KDV hariç: "${vat}" sütunundaki vergi bunların üstüne ekleniyor. KDV dahil tutarın sütununu seçin; böyle bir sütun yoksa dosyaya ekleyin.`,
    title.some((text) => THOUSANDS.test(text)) &&
      'Dosya tutarların bin ya da milyon lira olarak yazıldığını söylüyor; lira olarak okundular. Tutarları lira olarak yazıp yeniden yükleyin.',
    printedTwice > 0 &&
      `${formatInteger(printedTwice)} satır dosyada aynı sırayla iki kez geçiyor; bir sayfa iki kez yazdırılmış ya da kopyalanmış olabilir. Öyleyse tekrarını silip yeniden yükleyin.`,
    unread &&
      `"${unread}" sütunu okunmadı; hesapların açılış bakiyesi eksik kalır. Devri her hesabın ilk satırı olarak, tarihiyle yazıp yeniden yükleyin.`,
    above &&
      `${above} hesabının hem kendi satırları hem alt hesaplarının satırları hareket olarak okundu; kendi satırları alt hesapların toplamıysa tutarlar iki kez sayılır. Toplamsa bu satırları dosyadan silip yeniden yükleyin.`,
  ].flatMap((doubt) => doubt || []);
}
