/*
 * Builds the questions asked when a trial balance can be read in more than one way or its figures
 * don't fit. The chart and list questions test the accounts themselves and return null where there
 * is nothing to ask; the other functions word a doubt that is handed to them. Outside the column
 * question the option values carry the figures behind the doubt, so a reading with other figures
 * yields other values. Nothing here applies an answer.
 */
import { tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import { cellText, columnLetter, type Row } from '../../../sheets/sheet.ts';
import { formatInteger, formatTRY } from '../../../text/display.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import type { Account, Table } from './accounts.ts';
import { moneyOf, type Unit } from './amounts.ts';
import { openingKey, quantityKey } from './closing.ts';
import { headingText } from './header.ts';
import type { OwnTotal } from './levels.ts';
import type { Column, Quantity } from './quantities.ts';

/**
 * Runs of white space, line breaks included, become one blank. A missing heading and an empty one
 * both fall back to the letter of the column.
 */
export const printedHeading = ({ headings }: Table, column: number): string =>
  headings[column]?.replace(/\s+/g, ' ') || `${columnLetter(column)} sütunu`;

/** Names the columns by the first account in which they differ. */
export function columnQuestion(table: Table, rivals: readonly Quantity[]): ReadingQuestion {
  // Amounts are compared as text, a pair as one string such as "500 / 0"; a cell without text
  // reads as 0.
  const amountOf = (row: Row, { columns }: Quantity) =>
    columns.map(({ at }) => cellText(row[at]) || '0').join(' / ');
  // All rivals must show different texts in the row: three with 100, 100 and 250 make a set of
  // two, so the search goes on. Where no account separates them all, the first one serves as the
  // example.
  const sample =
    table.accounts.find(
      ({ row }) => new Set(rivals.map((rival) => amountOf(row, rival))).size === rivals.length,
    ) ?? table.accounts[0];
  return {
    key: 'sutun',
    text: 'Dosyada dönem sonu bakiyesi olabilecek birden çok tutar sütunu var; hangisi olduğunu tutarlar göstermiyor. Hangisi okunsun?',
    options: rivals.flatMap((rival) => {
      const headings = rival.columns.map(({ at }) => printedHeading(table, at)).join(' / ');
      const label = `${headings} (${sample?.code} hesabında ${amountOf(sample?.row ?? [], rival)})`;
      const option = { value: quantityKey(rival), label };
      // Without a column of closing balances the other one may be where the turnovers began.
      return rivals[0]?.isGross && !rival.isGross
        ? [option, { value: openingKey(rival), label: `${label}: devir, hareketlere eklensin` }]
        : [option];
    }),
  };
}

const FEWEST_CODES = 5;
const KNOWN_SHARE = 0.5;
const isInChart = ({ main }: Account) => tekduzenAccount(main) !== undefined;

/** Accounts of another chart would stand anywhere in the statements. */
export function chartQuestion(all: readonly Account[]): ReadingQuestion | null {
  // Codes whose main part has one or two characters drop out before counting, so they weigh on
  // neither side of the share.
  const accounts = all.filter(({ main }) => main.length > 2);
  const unknown = accounts.filter((account) => !isInChart(account));
  // With ten accounts the limit is five: five unknown codes ask nothing, six do. Fewer than five
  // accounts are not judged at all.
  if (accounts.length < FEWEST_CODES || unknown.length <= accounts.length * (1 - KNOWN_SHARE)) return null;
  const named = unknown.slice(0, 3).map(({ code }) => code);
  return {
    key: 'hesap-plani',
    text: `Hesap kodlarının çoğu Tekdüzen Hesap Planı’nda yok: ${named.join(', ')}… Tablolar bu kodlarla yanlış çıkar; mizanı Tekdüzen Hesap Planı’nın kodlarıyla alıp yeniden yükleyin.`,
    options: [{ value: `${accounts.length} ${unknown.length}`, label: 'Kodlar doğru, böyle okunsun' }],
  };
}

const REPEATED_SHARE = 0.5;
/** Parts of one company's period, which add up. */
const PARTS =
  /\b(sube|masraf|merkez|proje|departman|isyeri|is yeri|doviz|para|fis|birim|bolum|kaynak|magaza|depo|lokasyon)/;

/** Trial balances of several periods or companies in one list would add up. */
export function severalListsQuestion(table: Table, leaves: readonly number[]): ReadingQuestion | null {
  if (!table.isRepeated) return null;
  const counting = leaves.flatMap((leaf) => table.accounts[leaf] ?? []);
  const byCode = Map.groupBy(counting, ({ code }) => code);
  const repeated = [...byCode.values()].filter((own) => own.length > 1);
  // At least two codes must recur, and at least half of the distinct ones: of ten codes, four
  // repeated ask nothing, five do.
  if (repeated.length < 2 || repeated.length < byCode.size * REPEATED_SHARE) return null;
  const lists = Math.max(...repeated.map((own) => own.length));
  // The column that tells the lists apart: the first with a heading, other than code and name, in
  // which the rows of each repeated code all differ.
  const column = table.headings.findIndex(
    (heading, at) =>
      at !== table.code &&
      at !== table.name &&
      heading &&
      repeated.every((own) => {
        const texts = own.map(({ row }) => cellText(row[at]));
        // A text such as "12,50" rules the column out, since amounts that differ from row to row
        // would otherwise pass for names of lists.
        return new Set(texts).size === own.length && !texts.some((text) => /\d[.,]\d/.test(text));
      }),
  );
  if (PARTS.test(headingText(table.headings[column]))) return null;
  // The search gives -1 where no column tells the lists apart; the question is then asked without
  // naming one.
  const name = column < 0 ? '' : ` (“${printedHeading(table, column)}” sütunu)`;
  return {
    key: 'listeler',
    text: `Dosyada ${lists} ayrı mizan var${name}. Başka dönemlerin ya da şirketlerin mizanıysa tutarlar üst üste toplanır: yalnız bu dönemin mizanını alıp yeniden yükleyin.`,
    options: [{ value: `${lists} ${counting.length}`, label: 'Aynı dönemin parçaları; tutarları toplansın' }],
  };
}

export const repetitionQuestion = (left: number): ReadingQuestion => ({
  key: 'tekrar',
  text: `Hesapların satırları birbirini tekrar ediyor olabilir: ${formatInteger(left)} satır üst hesap gibi duruyor, ama tutarları alt hesaplarının toplamına eşit değil. Bu satırlar üst hesap mı?`,
  options: [
    { value: `ust ${left}`, label: 'Evet, üst hesaplar; tutarları bir kez sayılsın' },
    { value: `ayri ${left}`, label: 'Hayır, her satır ayrı bir hesap' },
  ],
});

const SIDES: Readonly<Record<string, string>> = { '1': 'borç ', '-1': 'alacak ', '0': '' };
/**
 * Side 1 under a heading with "bakiye" gives "borç bakiyesi", without it "borç"; side 0 gives
 * "bakiyesi" whatever the heading says.
 */
const labelOf = ({ side, heading }: Column) =>
  `${SIDES[side]}${/\b(bakiye|kalan)/.test(heading) || !side ? 'bakiyesi' : ''}`.trim();

/** Of a scan there is no other layout: what a stamp covers is typed from the paper. */
export function ownTotalQuestion(total: OwnTotal, unit: Unit, isScan: boolean): ReadingQuestion {
  const [printed, read] = [moneyOf(total.printed, unit), moneyOf(total.read, unit)];
  return {
    key: 'toplam',
    text: `Dosyadaki ${labelOf(total.column)} toplamı ${formatTRY(printed)}, okunan ${formatTRY(read)}. ${
      isScan
        ? 'Taramada okunamayan ya da yanlış okunan tutarlar var; önizlemede kâğıttakiyle karşılaştırıp düzeltin.'
        : 'Satırlar eksik ya da iki kez okunmuş olabilir; öyleyse raporu başka düzende alıp yeniden yükleyin.'
    }`,
    options: [
      {
        value: `${total.printed} ${total.read}`,
        label: isScan
          ? 'Devam et, tutarları önizlemede düzelteceğim'
          : 'Okunan satırlar doğru, dosyanın toplamı yanlış',
      },
    ],
  };
}
