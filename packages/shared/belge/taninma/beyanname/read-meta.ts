/*
 * Gathers what a tax return states outside its statements by searching its folded lines for known
 * labels. Title and period are settled first, since they decide which fields apply. Single amounts
 * are then sought beside their labels in the lines that formOf returns, while tables, years and
 * the activity code come from all lines. Tables are cut out below a heading and their rows picked
 * by wording. A single value that isn't found becomes null, a list stays empty.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { formatNaceDigits } from '../../../sirket/companies/nace.ts';
import { formOf } from '../../vergi/form-sections.ts';
import { beyannameTuruTani } from './declaration-kind.ts';
import type { BeyannameMeta, ForeignCurrencyPositions, ThinCapitalisation } from './meta.ts';
import { declaredPeriod } from './period.ts';
import { etiketliTutar, isOrdinaryTax, PRINTED_AMOUNT, type TextLine, tutarSatirdan } from './text-lines.ts';

interface TableRow {
  line: TextLine;
  amount: Decimal;
}

/** Labels may be broken over so many lines before a table counts as ended. */
const LINES_WITHOUT_AMOUNT = 3;

/** The rows with amounts below a table's heading, down to its total. */
function tableBelow(lines: readonly TextLine[], heading: string): TableRow[] {
  for (const [index, line] of lines.entries()) {
    // A line that holds the heading's words and an amount is a labelled figure, not a heading. The
    // search also goes on past a heading without rows, so a mere mention of the words doesn't hide
    // the real table further down.
    if (!line.text.includes(heading) || tutarSatirdan(line)) continue;
    const rows = rowsFrom(lines, index + 1);
    if (rows.length) return rows;
  }
  return [];
}

/** The highest sum of the partners' loans within a period is a row like the others. */
const isTotal = ({ text }: TextLine) => text.includes('toplam') && !text.includes('en yuksek');

function rowsFrom(lines: readonly TextLine[], start: number): TableRow[] {
  const rows: TableRow[] = [];
  let empty = 0;
  // Only lines without an amount in a row count: a label broken over two lines brings the counter
  // to 2 and the amount after it resets it to 0, whereas a third such line ends the table. The end
  // of the text or a total ends it at once, and the total isn't kept.
  for (let index = start; empty < LINES_WITHOUT_AMOUNT; index++) {
    const line = lines[index];
    if (!line || isTotal(line)) break;
    const amount = tutarSatirdan(line);
    empty = amount ? 0 : empty + 1;
    if (amount) rows.push({ line, amount });
  }
  return rows;
}

const amountIn = (rows: readonly TableRow[], words: RegExp): Decimal | null =>
  rows.find(({ line }) => words.test(line.text))?.amount ?? null;

/** The block, or none when the return shows nothing of it. */
const unlessEmpty = <Block extends Record<string, Decimal | null>>(block: Block): Block | null =>
  Object.values(block).some((amount) => amount !== null) ? block : null;

function readThinCapitalisation(lines: readonly TextLine[]): ThinCapitalisation | null {
  // An absent table gives no rows, and every() holds for an empty list, so that case returns null
  // here too.
  const rows = tableBelow(lines, 'ortulu sermaye');
  // Returns print a table that nobody filled in as zeros; an equity of zero would make every debt thin capital.
  if (rows.every(({ amount }) => amount.isZero())) return null;
  return unlessEmpty({
    ozSermaye: amountIn(rows, /oz ?(sermaye|kaynak)/),
    ortakBorcEnYuksek: amountIn(rows, /en yuksek/),
    faizGideri: amountIn(rows, /faiz/),
    kurFarkiGideri: amountIn(rows, /kur fark/),
  });
}

function readForeignCurrency(lines: readonly TextLine[]): ForeignCurrencyPositions | null {
  const rows = tableBelow(lines, 'yabanci para');
  // Zeros count as shown here: a table filled with zeros gives a block of zeros, and only one
  // without a matching row gives null.
  return unlessEmpty({
    usdTl: amountIn(rows, /\b(usd|abd dolari|dolar)\b/),
    eurTl: amountIn(rows, /\b(eur|euro|avro)\b/),
    digerTl: amountIn(rows, /\bdiger\b/),
  });
}

/** Returns print both rows and fill the one that doesn't apply with zero. */
function readCommercialResult(lines: readonly TextLine[]): Pick<BeyannameMeta, 'ticariKar' | 'ticariZarar'> {
  // The loss wins only if it isn't zero and the profit is missing or zero: profit 0,00 and loss
  // 500,00 give a loss of 500. With both zero the profit of 0 stays and the loss is null, so at
  // most one of the two is set.
  const profit = etiketliTutar(lines, ['ticari bilanco kari'])?.value ?? null;
  const loss = etiketliTutar(lines, ['ticari bilanco zarari'])?.value.abs() ?? null;
  return loss && !loss.isZero() && profit?.isZero() !== false
    ? { ticariKar: null, ticariZarar: loss }
    : { ticariKar: profit, ticariZarar: profit ? null : loss };
}

function readActivityCode(lines: readonly TextLine[]): string | null {
  for (const [index, { text }] of lines.entries()) {
    const [, ownLine = ''] = text.split('faaliyet kodu');
    if (!text.includes('faaliyet kodu')) continue;
    // The code may stand after the label or on the next line; the label's own line comes first in
    // the joined text and so takes precedence. Where formatNaceDigits yields nothing, the search
    // moves on to the next line with the label.
    const [digits] = /\d[\d.]{3,9}/.exec(`${ownLine} ${lines[index + 1]?.text ?? ''}`) ?? [];
    const code = digits ? formatNaceDigits(digits) : null;
    if (code) return code;
  }
  return null;
}

const yearsIn = (text: string) => (text.match(/\b20\d{2}\b/g) ?? []).map(Number);

function readYears(lines: readonly TextLine[], usedYear: number | null): number[] {
  // Column headings may print their year one line lower, so the following line is searched as
  // well.
  const columnYears = lines.flatMap(({ text }, index) =>
    /(onceki|cari) donem/.test(text) ? yearsIn(`${text} ${lines[index + 1]?.text ?? ''}`) : [],
  );
  return [...new Set([...columnYears, ...(usedYear ? [usedYear] : [])])].sort((a, b) => a - b);
}

/** The declaration's fields outside its statements; the hint helps where the text shows no year. */
export function readBeyannameMeta(lines: readonly TextLine[], periodYear: number | null): BeyannameMeta {
  const title = beyannameTuruTani(lines);
  const { year, quarter, lastMonth } = declaredPeriod(lines);
  const usedYear = year ?? periodYear;
  const form = formOf(lines);
  const amount = (...labels: string[]) => etiketliTutar(form, labels)?.value ?? null;
  // Labels match as substrings: "indirimli kurumlar vergisi matrahi" contains "kurumlar vergisi
  // matrahi" and would pass for the ordinary base. The reduced base itself is therefore sought in
  // the unfiltered form.
  const ofOrdinaryTax = form.filter(isOrdinaryTax);
  // Labels go from specific to broad, so the bare "matrah" must stay last. The names of the
  // expense items come from the raw line without its amounts, which keeps the printed spelling.
  return {
    tur: title === 'kurumlar' || title === 'gecici' ? title : null,
    ceyrek: title === 'gecici' ? quarter : null,
    sonAy: title === 'gecici' ? lastMonth : null,
    years: readYears(lines, usedYear),
    usedYear,
    ...readCommercialResult(form),
    matrahIndirimeEsas:
      etiketliTutar(ofOrdinaryTax, [
        'kurumlar vergisi matrahi',
        'donem safi kurum kazanci',
        'gecici vergi matrahi',
        'indirime esas',
        'matrah',
      ])?.value ?? null,
    indirimliMatrah: amount(
      'indirimli kurumlar vergisine tabi matrah',
      'indirimli kurumlar vergisi matrahi',
      'indirimli orana tabi matrah',
    ),
    kkeg: amount('kanunen kabul edilmeyen gider'),
    kkegKalemleri: tableBelow(lines, 'kanunen kabul edilmeyen gider').map(({ line, amount }) => ({
      ad: line.raw.replace(PRINTED_AMOUNT, '').replace(/\s+/g, ' ').trim(),
      tutar: amount,
    })),
    gecmisYilZarariMahsup: amount(
      'mahsup edilen gecmis yil zarar',
      'mahsup edilecek gecmis yil zarar',
      'gecmis yil zararlari mahsubu',
    ),
    ortuluSermaye: readThinCapitalisation(lines),
    yabanciPara: readForeignCurrency(lines),
    faaliyetKodu: readActivityCode(lines),
  };
}
