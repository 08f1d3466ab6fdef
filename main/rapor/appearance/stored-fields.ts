import { z } from 'zod';

export const storedText = z.string().trim().catch('');

/** Writers put a colour into their markup as it stands, so nothing but "#1A2B3C" counts as one. */
export const storedColor = z
  .string()
  .regex(/^#[0-9a-f]{6}$/i)
  .optional()
  .catch(undefined);

/** Reads a stored object whose fields all have a fallback; what is no object has none of them. */
export const readStored = <Fields extends z.ZodObject>(fields: Fields, stored: unknown): z.output<Fields> =>
  fields.safeParse(stored).data ?? fields.parse({});
