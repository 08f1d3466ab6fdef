import { z } from 'zod';
import { orNone } from './fields.ts';

/** An amount in kuruş. */
export const minorSchema = z.int('Tutar geçerli değil.').min(0, 'Tutar negatif olamaz.');
export const signedMinor = z.int('Tutar geçerli değil.');
export const zeroMinor = minorSchema.default(0);
export const positiveMinor = (message: string) => z.int(message).positive(message);
export const nullableMinor = orNone(minorSchema);

/**
 * A fraction of one as decimal text: 40 % is "0.400000". The yearly revaluation rate has exceeded one, so only
 * ten times the whole is out of reach.
 */
export const rateSchema = z.string().regex(/^\d(\.\d+)?$/, 'Oran %0 ile %1.000 arasında olmalıdır.');

export const optionalRate = orNone(rateSchema);
