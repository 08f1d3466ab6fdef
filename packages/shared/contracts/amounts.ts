import { z } from 'zod';
import { orNone } from './fields.ts';

/** Kuruş; a missing amount is asked for like every other empty field. */
export const signedMinor = z.int({
  error: ({ input }) => ((input ?? null) === null ? undefined : 'Tutar geçerli değil.'),
});
/** An amount in kuruş that isn't negative. */
export const minorSchema = signedMinor.min(0, 'Tutar negatif olamaz.');
export const zeroMinor = minorSchema.default(0);
export const positiveMinor = (message: string) => z.int(message).positive(message);
export const nullableMinor = orNone(minorSchema);

/**
 * A fraction of one as decimal text: 40 % is "0.400000". The yearly revaluation rate has exceeded one, so only
 * ten times the whole is out of reach.
 */
export const rateSchema = z.string().regex(/^\d(\.\d+)?$/, 'Oran %0 ile %1.000 arasında olmalıdır.');

export const optionalRate = orNone(rateSchema);
