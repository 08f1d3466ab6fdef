/*
 * Checks which sentence a user sees when a single field is refused, both for zod's plain checks
 * and for the shared field schemas. `field-messages.ts` is imported only for its side effect;
 * without it the plain checks would answer with zod's own texts.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { minorSchema, optionalRate, positiveMinor } from './amounts.ts';
import { isoDateSchema, optionalDate } from './fields.ts';
import './field-messages.ts';

/**
 * Gives the first issue's sentence, or undefined when the value passes, which is what the last row
 * expects for a null date.
 */
const messageOf = (schema: z.ZodType, value: unknown) => schema.safeParse(value).error?.issues[0]?.message;

test.each([
  [z.string(), undefined, 'Bu alan boş bırakılamaz.'],
  [z.string().trim().min(1), ' ', 'Bu alan boş bırakılamaz.'],
  [z.string().max(1000), 'a'.repeat(1001), 'En fazla 1.000 karakter yazılabilir.'],
  [z.number(), '5', 'Sayı girin.'],
  [z.int(), 1.5, 'Tam sayı girin.'],
  [z.int().min(2), 1, 'En az 2 olmalıdır.'],
  [z.enum(['a', 'b']), 'c', 'Listedeki seçeneklerden birini seçin.'],
  [z.array(z.string()).min(1), [], 'En az bir satır eklenmelidir.'],
  [isoDateSchema, '2025-02-29', 'Geçerli bir tarih girin.'],
  [optionalRate, '10.5', 'Oran %0 ile %1.000 arasında olmalıdır.'],
  [positiveMinor('Tutar girin.'), 0, 'Tutar girin.'],
  [minorSchema, undefined, 'Bu alan boş bırakılamaz.'],
  [minorSchema, 1.5, 'Tutar geçerli değil.'],
  [optionalDate, null, undefined],
])('a field is refused in plain words (%#)', (schema, value, message) => {
  expect(messageOf(schema, value)).toBe(message);
});
