import { D } from '#shared/money/decimal.ts';
import { minorToMoneyText, tryParseMoneyText } from '#shared/text/money-input.ts';
import { fractionToPercentText, percentOrNone } from '#shared/text/percent.ts';
// Between an answer's payload and what is typed for it.

export type Texts = Readonly<Record<string, string>>;

export interface Field {
  key: string;
  label: string;
  /** An amount where nothing is said; a record of labels is a choice among its keys. */
  kind?: 'text' | 'date' | 'count' | 'percent' | 'check' | Texts;
  signed?: boolean;
  hint?: string;
}

/** What was typed can't be saved; the message says why. */
export class Refusal extends Error {}

function textOf({ kind }: Field, stored: unknown): string {
  if (typeof kind === 'object' && typeof stored !== 'string')
    return 'bilinmiyor' in kind ? 'bilinmiyor' : (Object.keys(kind)[0] ?? '');
  if (stored === null || stored === undefined || stored === false) return '';
  if (kind === 'percent') return fractionToPercentText(String(stored));
  return kind ? String(stored) : minorToMoneyText(Number(stored));
}

export function textsOf(fields: readonly Field[], record: object = {}): Texts {
  const stored = new Map(Object.entries(record));
  return Object.fromEntries(fields.map((field) => [field.key, textOf(field, stored.get(field.key))]));
}

function read({ kind, signed }: Field, text: string, subject: string): unknown {
  const refuse = (message: string): never => {
    throw new Refusal(`${subject}: ${message}`);
  };
  if (kind === 'check') return text !== '';
  if (kind === 'text' || typeof kind === 'object') return text;
  if (!text) return null;
  if (kind === 'date') return text;
  if (kind === 'count')
    return /^\d+$/.test(text) ? Number(text) : refuse('Sıfır veya daha büyük bir tam sayı yazın.');
  if (kind === 'percent') {
    const fraction = percentOrNone(text, { signed: true });
    return fraction ? D(fraction).toFixed(4) : refuse('emsal sapmasını -30 gibi yüzde olarak yazın.');
  }
  const amount = tryParseMoneyText(text, { signed: true });
  if (!amount.ok) return refuse('Tutarı 1.234.567,89 biçiminde yazın.');
  return !signed && Number(amount.minor) < 0 ? refuse('Tutar negatif olamaz.') : Number(amount.minor);
}

const shownText = ({ kind }: Field, text: string): string => {
  if (typeof kind === 'object') return kind[text] ?? text;
  return kind === 'check' ? (text ? 'Evet' : 'Hayır') : text || 'boş';
};

/** What the saved texts hold where others were typed: "Ocak 2025 · Matrah: 100,00". */
export const savedOtherwise = (
  fields: readonly Field[],
  saved: Texts = {},
  typed: Texts = {},
  row = '',
): string[] =>
  fields.flatMap((field) => {
    const text = saved[field.key] ?? '';
    return text === (typed[field.key] ?? '')
      ? []
      : `${row && `${row} · `}${field.label}: ${shownText(field, text)}`;
  });

/** A refusal names the row, where there is one, else the field. */
export const readTexts = (fields: readonly Field[], texts: Texts, row?: string): Record<string, unknown> =>
  Object.fromEntries(
    fields.map((field) => [field.key, read(field, texts[field.key]?.trim() ?? '', row || field.label)]),
  );
