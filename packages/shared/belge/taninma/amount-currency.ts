// Trial balances and statements are kept in lira. Some are printed in a group's currency, or come of books in another one.
import {
  CURRENCY_HEADINGS,
  currencyOfHeading,
  currencyOfTitles,
  FOREIGN,
  namedCurrency,
} from '../../kur/heading-currency.ts';
import { currencyOfTitle } from '../../kur/title-currency.ts';
import { foreignCurrencyIn } from '../../sheets/money-cell.ts';
import { cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { foldChars, foldText } from '../../text/folding.ts';
import { answerTo, type ReadingQuestion } from './kontroller/question.ts';
import type { ParseHints, ParseOutcome } from './outcome.ts';

/** A column that names the same currency beside every account; most name only that of bank and customer accounts. */
function currencyOfRows(headings: Row, below: readonly Row[], lineCount: number): string | null {
  const column = headings.findIndex((heading) => CURRENCY_HEADINGS.includes(foldText(cellText(heading))));
  const named = column < 0 ? [] : below.flatMap((row) => cellText(row[column]) || []);
  const [code, another] = new Set(named.map(currencyOfHeading));
  return code && !another && named.length >= lineCount ? code : null;
}

/** Beside the lira in which books are kept, some programs name the currency of their group's reports. */
const IN_LIRA = /\b(para birimi|para cinsi|tutarlar)\b\W*(yerel|tl|try|turk lirasi)\b/;

/** What stands above a table, on the tab of its sheet or in the name of its file. */
function currencyAbove(titles: readonly Row[], names: readonly string[]): string | null {
  const cells = titles.flatMap((row) => row.map(cellText));
  const isInLira =
    titles.some((row) => IN_LIRA.test(foldChars(row.map(cellText).join(' ')))) ||
    (!currencyOfTitle(titles) && currencyOfTitles(cells) === 'TRY');
  return isInLira ? 'TRY' : (currencyOfTitle(titles) ?? currencyOfTitles(names));
}

/** "€1.250,00" */
const inCells = (below: readonly Row[], columns: ParseOutcome['amountColumns']): string[] =>
  columns.flatMap(({ key, column }) =>
    key === null ? [] : (below.map((row) => foreignCurrencyIn(row[column])).find(Boolean) ?? []),
  );

/** What the file says of its amounts; null where it says nothing. */
function statedCurrency(
  { amountColumns, result }: ParseOutcome,
  titles: readonly Row[],
  { name, rows }: SheetData,
  filename: string,
): string | null {
  const currenciesOf = (isRead: boolean) =>
    amountColumns
      .filter(({ key }) => (key !== null) === isRead)
      .flatMap(({ heading }) => namedCurrency(heading) ?? []);
  const header = result?.headerRowNo ?? 0;
  const own = [...currenciesOf(true), ...inCells(rows.slice(header), amountColumns)];
  if (own.length) return own.find((currency) => currency !== 'TRY') ?? 'TRY';
  // Beside columns in another currency the plain ones are in lira.
  if (currenciesOf(false).some((currency) => currency !== 'TRY')) return 'TRY';
  return (
    currencyAbove(titles, [name, filename.replace(/\.\w+$/, '')]) ??
    currencyOfRows(rows[header - 1] ?? [], rows.slice(header), result?.lines.length ?? 0)
  );
}

const inCurrency = (currency: string) =>
  `Dosyaya göre tutarlar ${currency === FOREIGN ? 'döviz' : currency} cinsinden.`;
const COUNTS_AS_LIRA =
  'Program bütün tutarları lira sayar; tablolar, vergiler ve grup toplamları yanlış çıkar. Tutarlar lira değilse dosyayı TL tutarlarıyla alıp yeniden yükleyin.';

/** A sentence for the user where a table's titles name another currency. */
export function foreignCurrencyWarning(titles: readonly Row[]): string | null {
  const currency = currencyOfTitle(titles);
  return currency && `${inCurrency(currency)} ${COUNTS_AS_LIRA}`;
}

/** Asks where the amounts may be in another currency, and notes where the file or the user says that they are lira. */
export function withCurrencyAsked(
  outcome: ParseOutcome,
  titles: readonly Row[],
  sheet: SheetData,
  { companyCurrency, answers = {}, filename = '' }: ParseHints,
): ParseOutcome {
  const { ok, sourceInfo, questions } = outcome;
  const stated = statedCurrency(outcome, titles, sheet, filename);
  const currency = stated ?? companyCurrency ?? 'TRY';
  if (!ok || !sourceInfo || (currency === 'TRY' && !stated)) return outcome;
  const reason = stated
    ? inCurrency(stated)
    : `Şirket kartındaki para birimi ${currency}; dosya tutarların hangi para biriminde olduğunu yazmıyor.`;
  const question: ReadingQuestion = {
    key: 'para-birimi',
    text: `${reason} ${COUNTS_AS_LIRA}`,
    options: [{ value: currency, label: 'Tutarlar lira, böyle okunsun' }],
  };
  return currency === 'TRY' || answerTo(question, answers)
    ? { ...outcome, sourceInfo: { ...sourceInfo, isInLira: true } }
    : { ...outcome, questions: [...questions, question] };
}
