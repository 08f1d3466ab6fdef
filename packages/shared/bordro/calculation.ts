// What all payroll calculators share: how they read the ledger, and the form of their results.
import { z } from 'zod';
import { propagate } from '../money/combine.ts';
import { type Decimal, toMoney, ZERO } from '../money/decimal.ts';
import { type Figure, figure, missing } from '../money/figure.ts';
import { type SourceRef, src } from '../money/source-ref.ts';
import { PAYROLL_CODES } from '../parametre/payroll-codes.ts';
import type { ParameterReader } from '../parametre/reader.ts';
import { type MissingParameter, parameterUseSchema, parameterUseSummarySchema } from '../parametre/uses.ts';
import { formatDateTR } from '../text/dates.ts';
import type { FigureDto } from '../wire/figure-dto.ts';

/** A result as its calculator makes it, from the form in which it is sent and stored. */
export type Computed<Sent> = Sent extends FigureDto
  ? Figure
  : Sent extends object
    ? { [Key in keyof Sent]: Computed<Sent[Key]> }
    : Sent;

export const texts = z.array(z.string());

export const usedParametersSchema = z.array(parameterUseSchema.extend({ parameterId: z.string().nullish() }));
export const summarySchema = parameterUseSummarySchema.extend({ parameters: usedParametersSchema });

/** The dearer discount ends unless it is prolonged, and leaves manufacturers the general one (5510 geçici md. 108). */
const IF_ENDED: Readonly<Record<string, string>> = {
  [PAYROLL_CODES.treasuryManufacturing]:
    ' İmalat indirimi bu döneme uzatılmadıysa imalatçı genel indirimden yararlanır: onun oranını yazın.',
};

export const missingParameterMessage = ({ code, asOf }: MissingParameter): string =>
  `${code} parametresinin ${formatDateTR(asOf)} tarihinde geçerli bir sürümü Parametreler defterinde yok. Parametreler'e ekleyin; program varsayılan değer uydurmaz.${IF_ENDED[code] ?? ''}`;

/** Reads every code before it gives up, so that all that are missing are named at once. */
export function readAll<const Codes extends readonly string[]>(
  reader: ParameterReader,
  asOf: string,
  codes: Codes,
): { [Index in keyof Codes]: Decimal } | null;
export function readAll(
  reader: ParameterReader,
  asOf: string,
  codes: readonly string[],
): readonly Decimal[] | null {
  const values = codes.map((code) => reader.decimal(code, asOf));
  return values.every((value) => value !== null) ? values : null;
}

/** A payroll month's values are those of its first day. */
export const periodDate = (period: string): string => `${period}-01`;

export const moneyFigure = (value: Decimal, sources: readonly SourceRef[], note?: string): Figure =>
  figure(toMoney(value), sources, { unit: 'para', note });

export const missingMoney = (note: string, names: readonly string[] = []): Figure =>
  missing(note, [], names, 'para');

/** An exact figure that rests on an assumption; one that is less sure stays as it is. */
export const asEstimated = (known: Figure, note: string): Figure =>
  known.status === 'kesin' ? { ...known, status: 'tahmini', note } : known;

export const inputSource = (id: string, label: string, amount: Decimal): SourceRef =>
  src('girdi', id, `${label} (girdi)`, { amount });

/** A total of a few named parts. It has no value unless each of them has one, and is no surer than they are. */
export function totalOf(parts: Readonly<Record<string, Figure>>): Figure {
  const figures = Object.values(parts);
  const lacking = figures.find(({ value }) => !value);
  if (lacking) return lacking;
  const sources = Object.entries(parts).map(([label, { value }]) =>
    src('hesap', label, label, { amount: value ?? ZERO }),
  );
  const sum = sources.reduce((total, { amount = ZERO }) => total.plus(amount), ZERO);
  const note = figures.find(({ status }) => status !== 'kesin')?.note;
  return figure(sum, sources, { unit: 'para', note, ...propagate(figures, true) });
}
