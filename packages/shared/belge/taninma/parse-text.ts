/*
 * Turns the text of a PDF into one ParseOutcome. parseText evens out the characters, recogniseText
 * asks for OCR if the text is too short, and then a balance sheet printout is tried before a
 * declaration. Where two columns of amounts can't be told apart, both ways build the same
 * question, read on with a provisional column and pass the question along until the hints answer
 * it. Dates, titles and currency are added at the end, by other rules for a tax return than for
 * other papers.
 */
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatTRY } from '../../text/display.ts';
import { foldChars } from '../../text/folding.ts';
import { withPlainMinus } from '../../text/numbers.ts';
import { BELGE_TURU_TANIMLARI } from '../turler.ts';
import { readPaper, type TitledDeclaration } from '../vergi/paper.ts';
import { withCurrencyAsked } from './amount-currency.ts';
import { withBalancingEntry } from './beyanname/balancing-entry.ts';
import { calibrateBeyannameColumns } from './beyanname/calibration.ts';
import type { BeyannameMeta } from './beyanname/meta.ts';
import { type BeyannameReading, parseBeyannameText } from './beyanname/parse-text.ts';
import { declaredDays } from './beyanname/period.ts';
import { PRINTED_AMOUNT, textLines } from './beyanname/text-lines.ts';
import { hasTwoColumns, parseBilancoCiktisi } from './bilanco-ciktisi/from-text.ts';
import { beyannameLinesToParseResult, joinedDocTypes } from './converters.ts';
import { finalize } from './finalize.ts';
import { currentColumnOf } from './kalemler/current-column.ts';
import { answerTo, type ReadingQuestion } from './kontroller/question.ts';
import { renumbered } from './mizan/totals.ts';
import { emptyOutcome, type ParseHints, type ParseOutcome } from './outcome.ts';
import { PRINTOUT_NOTE } from './parse-rows.ts';
import { readTitleDates } from './title-dates.ts';

export const OCR_MIN_TEXT_CHARS = defined(
  200,
  'Teknik eşik: metin katmanı olmayan (taranmış) PDF tespiti — Zevra 1.0 uygulaması.',
  '2026-01-01',
);

const OCR_NOTE = 'Taranmış PDF: OCR ile okundu; tutarları önizlemede mutlaka kontrol edin';
/**
 * Serves twice: fewer lines in both columns mean that no statement was found, and fewer in the
 * previous column that no earlier period is given.
 */
const FEWEST_LINES = 4;

/** The column before the declared year; the heading of a single year is that of the declared one. */
function previousLabelOf({ years, usedYear }: BeyannameMeta): string {
  const [earliest] = years;
  return earliest && earliest !== usedYear
    ? `${earliest} (beyannamedeki önceki dönem kolonu)`
    : 'Beyannamedeki önceki dönem kolonu';
}

function previousPeriod(lines: readonly ParsedMizanLine[], meta: BeyannameMeta) {
  // The empty object adds neither field when spread into the extras, so a few stray amounts don't
  // become a previous period.
  if (lines.length < FEWEST_LINES) return {};
  const label = 'Dönem sonucu (dengeleme kaydı — beyanname önceki dönem kolonu)';
  return {
    previousLines: withBalancingEntry(renumbered(lines), label),
    previousLabel: previousLabelOf(meta),
  };
}

/**
 * In either case nothing is asked about the columns. The word may stand anywhere in the text.
 */
const singleColumnOrReturn = (isSingle: boolean, text: string): boolean =>
  isSingle || foldChars(text).includes('beyanname');

/**
 * Undoes the values that columnQuestion gives its options: "1/2" is the first column, and whatever
 * else is the second.
 */
const columnOf = (answer: string): 1 | 2 => (answer === '1/2' ? 1 : 2);

/** Of two columns without a heading; they are told by an item in which they differ. */
function columnQuestion(
  first: readonly ParsedMizanLine[],
  second: readonly ParsedMizanLine[],
): ReadingQuestion | null {
  // Debit and credit are added, so the side doesn't matter, and an item missing from a column
  // counts as zero. The formatted texts are compared, hence the two options never show the same
  // amount.
  const amountOf = (line: ParsedMizanLine | undefined) =>
    formatTRY((line?.debitBalance ?? ZERO).plus(line?.creditBalance ?? ZERO));
  const inSecond = (code: string) => second.find(({ accountCode }) => accountCode === code);
  const sample = first.find((line) => amountOf(line) !== amountOf(inSecond(line.accountCode)));
  // Without an item that differs the user couldn't tell the columns apart, so nothing is asked and
  // the caller's own choice stands.
  if (!sample) return null;
  const amounts = [amountOf(sample), amountOf(inSecond(sample.accountCode))];
  return {
    key: 'sutun',
    text: 'Tabloda her kalemin iki tutarı var; hangisinin bu dönemin olduğu başlıklardan anlaşılmıyor. Hangi sütun okunsun?',
    options: amounts.map((amount, index) => ({
      value: `${index + 1}/2`,
      label: `${index + 1}. tutar sütunu (${sample.accountName}: ${amount})`,
    })),
  };
}

/** Returns to which statements are attached; a poor scan may have hidden them. */
const WITH_STATEMENTS: readonly (TitledDeclaration | null)[] = ['gecici', 'kurumlar', null];
const NEEDS_BOOKS = 'analiz için aynı dönemin mizanını yükleyin.';

/** Why no statement was found, in view of what the paper is. */
function withoutStatements(text: string, ocr: boolean): string {
  // The paper's kind picks the advice. An accrual slip is turned away even when scanned, but a
  // scanned return of a tax in WITH_STATEMENTS, or of an unknown one, gets the advice about a
  // better scan.
  const { kind, tax } = readPaper(textLines(text.split('\n')));
  if (kind === 'vergi_tahakkuk_fisi' || kind === 'sgk_tahakkuk_fisi')
    return `Dosya tahakkuk fişi; bilanço ve gelir tablosu içermez. Bunun yerine ${NEEDS_BOOKS}`;
  if (kind === 'beyanname' && !(ocr && WITH_STATEMENTS.includes(tax)))
    return `Dosya vergi beyannamesi; içinde bilanço ve gelir tablosu yok. Belge yükle ekranında türü “${BELGE_TURU_TANIMLARI.beyanname.ad}” olarak seçilip kaydedilir; ${NEEDS_BOOKS}`;
  return ocr
    ? 'Taranmış PDF OCR ile okundu ancak bilanço/gelir tablosu kalemleri tanınamadı. Daha net bir tarama deneyin ya da tutarları elle girin.'
    : 'PDF metin katmanından bilanço/gelir tablosu kalemleri çıkarılamadı. Metin katmanlı e-beyanname PDF çıktısı yükleyin.';
}

/** A small company's income statement has two or three items: they are all where they make the result that it declares. */
function makesDeclaredResult(reading: BeyannameReading): boolean {
  // A declared result of zero proves nothing, since it would agree with lines that add up to
  // nothing. The deviation must be exactly zero; there is no tolerance.
  const { target, scoreCurrent } = calibrateBeyannameColumns(reading);
  return Boolean(
    target && !target.isZero() && !scoreCurrent.incomeMissing && scoreCurrent.deviation.isZero(),
  );
}

function parseDeclaration(
  text: string,
  hints: ParseHints,
  withOcrNote: (note: string) => string,
): ParseOutcome {
  const reading = parseBeyannameText(text, hints.periodYear ?? null);
  const { linesCol1, linesCol2, meta, docTypes } = reading;
  // The fuller column counts: with 3 and 5 lines the reading goes on, with 3 and 2 only if the
  // declared result is met. The meta is kept on failure, as parseText tells a tax return by it.
  if (Math.max(linesCol1.length, linesCol2.length) < FEWEST_LINES && !makesDeclaredResult(reading))
    return emptyOutcome('BILINMIYOR', withoutStatements(text, hints.ocr ?? false), { beyannameMeta: meta });
  // A tax return prints the current period last; other printouts as they like.
  const isOpen = !singleColumnOrReturn(reading.singleColumn, text) && reading.printedCurrent === null;
  const question = isOpen ? columnQuestion(linesCol1, linesCol2) : null;
  const answer = question && answerTo(question, hints.answers ?? {});
  // Null leaves the choice to the calibration. The lines are read even while the question is open,
  // so the outcome then holds a provisional column together with the question.
  const calibration = calibrateBeyannameColumns(reading, answer ? columnOf(answer) : null);
  // currentColumn counts from 1 and the lists of warnings from 0, hence the subtraction; only the
  // warnings of the column that was chosen are passed on.
  return finalize(beyannameLinesToParseResult(calibration.current, docTypes), 'BEYANNAME', {
    docNote: withOcrNote(
      `Kurumlar/Geçici Vergi Beyannamesi eki — ${joinedDocTypes(docTypes)}; alt kalem çözünürlüğü; ${reading.isAdjusted ? 'cari dönemin enflasyon düzeltmesi sonrası tutarları okundu; ' : ''}${calibration.note}`,
    ),
    beyannameMeta: meta,
    checksumWarnings: reading.checksumWarnings[calibration.currentColumn - 1] ?? [],
    unmatchedLabels: reading.unmatchedLabels,
    ocr: hints.ocr ?? false,
    companyNaceCode: hints.companyNaceCode,
    companyType: hints.companyType,
    questions: question && !answer ? [question] : [],
    ...previousPeriod(calibration.previous, meta),
    calibration,
  });
}

/** The head of a declaration names its taxpayer. */
const TITLE_LINES = 40;

/** The engine reads "II." as "Il."; a numeral of digits alone is an item's number. */
const ROMAN_HEAD = /^(\s*)(?=[1|]*[IVXl|])([IVXl1|]+)(?=\s?\.|\s+\p{Lu}\p{L}{2})/gmu;
/**
 * "1V." becomes "IV." and "Il." becomes "II.", while "11." stays, having no Roman letter or
 * stroke. Without a full stop a capitalised word must follow, so ordinary text is left alone.
 */
const withRomanNumerals = (text: string): string =>
  text.replace(ROMAN_HEAD, (_, indent: string, numeral: string) => indent + numeral.replace(/[l1|]/g, 'I'));

/** Recognises the text of a PDF, from its text layer or from OCR, and reads it. */
export function parseText(pdfText: string, hints: ParseHints): ParseOutcome {
  // Text layers often hold "ç" as two characters.
  const plain = withPlainMinus(pdfText.normalize('NFC'));
  // Only OCR text is altered; in a text layer these characters are taken as they stand.
  const text = hints.ocr ? withRomanNumerals(plain) : plain;
  const lines = text.split(/\r\n|\r|\n/);
  const outcome = recogniseText(text, hints);
  // The meta is there even where no statement was found, so such a return still gets its declared
  // days and printed lines.
  const isReturn = Boolean(outcome.beyannameMeta?.tur);
  const titleDates = isReturn ? declaredDays(lines) : readTitleDates(rowsAboveAmounts(lines));
  // Tax returns are always in lira.
  const asked = isReturn
    ? outcome
    : withCurrencyAsked(outcome, rowsAboveAmounts(lines), { name: '', rows: [] }, hints);
  return {
    ...asked,
    titles: lines.slice(0, TITLE_LINES),
    ...(isReturn && { printedLines: lines }),
    ...(titleDates && { titleDates }),
  };
}

function rowsAboveAmounts(lines: readonly string[]): string[][] {
  const titles = lines.slice(0, TITLE_LINES);
  // With the first amount in the sixth line, the five above it are the titles. If there is none
  // among the first forty, -1 becomes 0 and no line counts as a title. Each line is wrapped as a
  // row of one cell, the form that the readers of table titles take.
  const firstAmount = titles.findIndex((line) => line.search(PRINTED_AMOUNT) >= 0);
  return titles.slice(0, Math.max(firstAmount, 0)).map((line) => [line]);
}

function recogniseText(text: string, hints: ParseHints): ParseOutcome {
  // The length is tested only for a text layer; text from OCR goes on however short it is, or OCR
  // would be asked for again. parsePrinted stops at needsOcr, too.
  if (!hints.ocr && text.length < OCR_MIN_TEXT_CHARS.value)
    return emptyOutcome(
      'BILINMIYOR',
      'PDF’te okunabilir metin katmanı yok (taranmış belge). OCR ile metin üretilip yeniden ayrıştırılmalıdır.',
      { needsOcr: true },
    );
  const withOcrNote = (note: string) => (hints.ocr ? `${note}; ${OCR_NOTE}` : note);
  const printout = parseBilancoCiktisi(text);
  if (!printout) return parseDeclaration(text, hints, withOcrNote);
  // Nothing is asked if there is one column only, or if the headings tell which is the current
  // one.
  const isOpen = hasTwoColumns(text) && currentColumnOf(foldChars(text).split('\n')) === null;
  // The text is parsed again for its second column. If that gives nothing, its items count as zero
  // in the comparison.
  const question = isOpen ? columnQuestion(printout.lines, parseBilancoCiktisi(text, 2)?.lines ?? []) : null;
  const answer = question && answerTo(question, hints.answers ?? {});
  // Falls back on the first reading while there is no answer, or if the chosen column can't be
  // read.
  const chosen = (answer && parseBilancoCiktisi(text, columnOf(answer))) || printout;
  return finalize(
    beyannameLinesToParseResult(chosen.lines, ['BILANCO'], 'Bilanço çıktısı (PDF)'),
    'BILANCO_CIKTISI',
    {
      docNote: withOcrNote(PRINTOUT_NOTE),
      checksumWarnings: chosen.uyarilar,
      questions: question && !answer ? [question] : [],
      ocr: hints.ocr ?? false,
      companyNaceCode: hints.companyNaceCode,
      companyType: hints.companyType,
    },
  );
}
