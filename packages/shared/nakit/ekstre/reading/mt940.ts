/*
 * Turns the text of an MT940 statement into movements, balances and a period. The text is first
 * cut into tagged fields, whose order matters: a movement takes its description from the field
 * right behind it and its closing day from the next closing balance below. A movement that can't
 * be read lands in the errors and reading goes on, while text without the tags, several accounts
 * or no readable movement at all throw.
 */
import { isIsoDate } from '../../../dates/iso-date.ts';
import { normalizeText } from '../../../sheets/sheet.ts';
import {
  accountEndOf,
  EkstreFormatError,
  type EkstreParseResult,
  moneyOut,
  NO_DESCRIPTION,
  type ParsedMovement,
  periodOfMovements,
  readMinor,
  type SkippedRow,
} from './parsed.ts';

const LONGEST_DESCRIPTION = 300;
/**
 * The first tag may stand on the same line as the message's header blocks, so these are allowed
 * before it.
 */
const TAG = /^(?:\{.*\{4:)?\s*:(\d\d[A-Z]?|NS):(.*)$/;
const END_OF_MESSAGE = /^-(\}.*)?\s*$/;
/** Value date, entry date or blanks, mark, the currency's third letter, amount. "CR" is a credit in euros. */
const MOVEMENT = /^(\d{6})(\d{4}| {4})?(R?[CD])[A-Z]?([\d,.]*)/;
const BALANCE = /^([CD])(\d{6})([A-Z]{3})([\d,.]+)/;

interface Field {
  tag: string;
  text: string;
}

export const looksLikeMt940 = (text: string): boolean => /^(?:\{.*\{4:)?[ \t]*:(?:20|61):/m.test(text);

/** A field runs on to the next tag or to the end of its message. */
function fieldsOf(text: string): Field[] {
  const fields: Field[] = [];
  // Null outside a message: lines there belong to no field and are dropped.
  let open: Field | null = null;
  for (const line of text.split(/\r\n|\n|\r/)) {
    const [, tag, rest = ''] = TAG.exec(line) ?? [];
    if (tag) {
      open = { tag, text: rest.trimStart() };
      fields.push(open);
    } else if (END_OF_MESSAGE.test(line)) open = null;
    else if (open) open.text += `\n${line}`;
  }
  // NS is matched as a tag so that its lines don't run into the field before it; once it is gone,
  // an 86 behind it follows its 61 directly.
  return fields.filter(({ tag }) => tag !== 'NS');
}

function balanceOf(field: Field | undefined): number | null {
  const [, mark, , , amount = ''] = BALANCE.exec(field?.text ?? '') ?? [];
  const minor = readMinor(amount);
  return minor !== null && mark === 'D' ? moneyOut(minor) : minor;
}

/** A day as the format writes it: "261130". */
const dateOf = (day: string): string => `20${day.slice(0, 2)}-${day.slice(2, 4)}-${day.slice(4)}`;

/** Some banks divide the text into numbered parts: "166?00Gelen EFT?20Fatura 17?32Ada Ltd". */
const wordsOf = (text: string): string =>
  normalizeText(/^\d{3}\?\d\d/.test(text) ? text.slice(3).replace(/\n?\?\d\d/g, ' ') : text);

/** Money may count for interest only days later, but its statement's closing balance holds it. */
function dayWithin(closingDay: string | undefined, valueDay: string, entered: string | undefined): string {
  const [closed, valued] = [dateOf(closingDay ?? ''), dateOf(valueDay)];
  if (!isIsoDate(closed) || !isIsoDate(valued) || valued <= closed) return valued;
  // The entry date has no year, so it borrows the closing day's. Closed on 260102, an entry of
  // 1231 becomes 2026-12-31, which isn't before the closing, so the closing day is taken; an entry
  // of 0101 gives 2026-01-01.
  const enteredOn = dateOf(`${closingDay?.slice(0, 2)}${entered}`);
  return isIsoDate(enteredOn) && enteredOn < closed ? enteredOn : closed;
}

function movementOf(
  { text }: Field,
  next: Field | undefined,
  closingDay: string | undefined,
  rowNo: number,
): ParsedMovement | SkippedRow {
  const [, day = text.slice(0, 6), entered, mark, amount = ''] = MOVEMENT.exec(text) ?? [];
  const txDate = dayWithin(closingDay, day, entered);
  if (!isIsoDate(txDate)) return { rowNo, message: `Tarih okunamadı: ${day}` };
  const minor = readMinor(amount);
  // Where the pattern doesn't match at all, the amount is empty and the message shows the field's
  // first line instead.
  if (minor === null) return { rowNo, message: `Tutar okunamadı: ${amount || text.split('\n')[0]}` };
  const description = next?.tag === '86' ? wordsOf(next.text).slice(0, LONGEST_DESCRIPTION) : '';
  // A credit taken back (RC) lowers the account like a debit, and RD raises it:
  // "2601310131RC250,00" gives -25000.
  return {
    rowNo,
    txDate,
    counterparty: null,
    balanceAfterMinor: null,
    description: description || NO_DESCRIPTION,
    amountMinor: mark === 'D' || mark === 'RC' ? moneyOut(minor) : minor,
  };
}

/** A file often holds one statement for each day: it opens with the first and closes with the last. */
export function parseEkstreMt940Text(text: string): EkstreParseResult {
  if (!text.includes(':20:') && !text.includes(':61:'))
    throw new EkstreFormatError('MT940 alan etiketleri (:20:, :61:) bulunamadı.');
  const fields = fieldsOf(text);
  const tagged = (wanted: string) => fields.filter(({ tag }) => tag === wanted);
  const accounts = new Set(tagged('25').map((field) => normalizeText(field.text)));
  if (accounts.size > 1)
    throw new EkstreFormatError(
      `Dosyada ${accounts.size} ayrı hesabın ekstresi var. Bankadan her hesap için ayrı bir dosya alın.`,
    );

  const dayOf = (balance: Field | undefined) => BALANCE.exec(balance?.text ?? '')?.[2] ?? '';
  // Carried from the last field to the first, so each closing balance gives its day to the fields
  // above it, up to the previous one. Fields below the last keep undefined, and their value day
  // stands.
  let closingDay: string | undefined;
  /** On which the statement of each field closed. */
  const closingDays = fields
    .toReversed()
    .map((field) => (closingDay = /^62[FM]$/.test(field.tag) ? dayOf(field) : closingDay))
    .reverse();
  const lines: ParsedMovement[] = [];
  const errors: SkippedRow[] = [];
  for (const [index, field] of fields.entries()) {
    if (field.tag !== '61') continue;
    // Skipped movements count too, so the number is the movement's place among all 61 fields.
    const rowNo = lines.length + errors.length + 1;
    const read = movementOf(field, fields[index + 1], closingDays[index], rowNo);
    if ('message' in read) errors.push(read);
    else lines.push(read);
  }
  const [openings, closings] = [tagged('60F'), tagged('62F')];
  // Days written as YYMMDD sort as text. With openings of 260103, 260102 and 260101 the last one
  // opens the file and the first closing balance closes it.
  const isNewestFirst = dayOf(openings.at(0)) > dayOf(openings.at(-1));
  const opening = openings.at(isNewestFirst ? -1 : 0) ?? tagged('60M').at(0);
  const closing = closings.at(isNewestFirst ? 0 : -1) ?? tagged('62M').at(-1);
  return {
    format: 'MT940',
    lines,
    accountEnd: accountEndOf([...accounts][0] ?? ''),
    titles: [],
    currency: BALANCE.exec((opening ?? closing)?.text ?? '')?.[3] ?? null,
    openingMinor: balanceOf(opening),
    closingMinor: balanceOf(closing),
    openingDate: null,
    closingDate: isIsoDate(dateOf(dayOf(closing))) ? dateOf(dayOf(closing)) : null,
    ...periodOfMovements(lines, 'MT940 içinde hareket (:61:) satırı bulunamadı.'),
    errors,
    doubts: [],
    isGuess: false,
  };
}
