// What a finalised period keeps, as it was written down. Whoever reads it asks `settledResearch` whether it still fits.
import { z } from 'zod';
import { type ArgeSonucu, argeIndSonucSchema } from '#shared/contracts/tesvik/arge/views.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import { periodDto } from './dto.ts';

const stored = <Schema extends z.ZodType>(
  { finalizedAt, resultJson }: ArgePeriodRow,
  schema: Schema,
): z.output<Schema> | null =>
  finalizedAt && resultJson ? (schema.safeParse(parseJson(resultJson)).data ?? null) : null;

/** The calculation as it was finalised; none when the period is open or the text can't be read. */
export function storedResult(period: ArgePeriodRow): ArgeSonucu | null {
  const result = stored(period, argeIndSonucSchema);
  // It was written down while the period was still open.
  return result && { ...result, period: periodDto(period) };
}

/** What others read of a finalised period, also of one that an earlier version of the program has written. */
const amountsSchema = z.object({
  deduction: z.object({
    base: figureDtoSchema.optional(),
    carryOut: figureDtoSchema,
    earnings: figureDtoSchema.optional(),
  }),
  totalUsed: figureDtoSchema,
  centerBase: figureDtoSchema.nullable(),
  taxEffect: z.object({ etki: figureDtoSchema }).nullish(),
});
export type StoredAmounts = z.output<typeof amountsSchema>;

/** Why finalised periods no longer fit, by their id. */
export type OutdatedPeriods = ReadonlyMap<string, string | null>;

export const storedAmounts = (period: ArgePeriodRow, outdated: OutdatedPeriods): StoredAmounts | null =>
  settledFigures(stored(period, amountsSchema), outdated.get(period.id));
