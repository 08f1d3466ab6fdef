// What the inputs of all tools share.
import { z } from 'zod';
import { idSchema, orNone } from '../../contracts/fields.ts';
import type { Decimal } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';

/** The kinds of a table that names them, in its order. */
export const kindsOf = <Kind extends string>(names: Readonly<Record<Kind, unknown>>): Kind[] =>
  Object.keys(names).filter((kind): kind is Kind => kind in names);

export const kindSchema = <Kind extends string>(names: Readonly<Record<Kind, unknown>>) =>
  z.enum(kindsOf(names), 'Listeden bir seçenek seçin.');

export const flag = z.boolean().default(false);

/** `what` names one row: "satır", "kıymet". */
export const rowsOf = <Row extends z.ZodType>(row: Row, what: string, most: number, least = 1) =>
  z.array(row).min(least, `En az bir ${what} girin.`).max(most, `En fazla ${most} ${what} girilebilir.`);

export const nameSchema = z.string('Bir ad yazın.').trim().min(1, 'Bir ad yazın.').max(120);

/** The analysis run from which the window took a suggested amount. */
export const kaynakRunId = orNone(idSchema);

export const gunEsasiSchema = z.literal([360, 365], 'Gün esası 360 ya da 365 olmalıdır.');

/** The input's amount that a suggestion fills: several accounts may hold what belongs into one. */
export const amountField = (key: string): string => `${key.replace(/^kkeg\d+$/, 'kkeg')}Minor`;

type Lira<Minor> = Minor extends number ? Decimal : Minor extends readonly number[] ? Decimal[] : Minor;

/** An input as its calculator takes it: `tutarMinor` in kuruş has become `tutar` in lira. */
export type InLira<Input> = Input extends readonly (infer Row)[]
  ? InLira<Row>[]
  : Input extends object
    ? {
        [Key in keyof Input as Key extends `${infer Name}Minor`
          ? Name
          : Exclude<Key, 'kaynakRunId'>]: Key extends `${string}Minor`
          ? Lira<Input[Key]>
          : InLira<Input[Key]>;
      }
    : Input;

const lira = (minor: unknown): unknown =>
  Array.isArray(minor) ? minor.map(lira) : typeof minor === 'number' ? fromMinor(minor) : minor;

export function inLira<Input>(input: Input): InLira<Input>;
export function inLira(input: unknown): unknown {
  if (Array.isArray(input)) return input.map(inLira);
  if (typeof input !== 'object' || input === null) return input;
  const fields = Object.entries(input).filter(([key]) => key !== 'kaynakRunId');
  return Object.fromEntries(
    fields.map(([key, value]) =>
      key.endsWith('Minor') ? [key.replace(/Minor$/, ''), lira(value)] : [key, inLira(value)],
    ),
  );
}
