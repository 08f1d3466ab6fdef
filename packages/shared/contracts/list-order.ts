import { z } from 'zod';

/** By which of its columns a list that comes in pages is sorted, all pages together; without one in its usual order. */
export const listOrder = <const Column extends string>(columns: readonly Column[]) =>
  z
    .object({ by: z.enum(columns), descending: z.boolean() })
    .nullable()
    .default(null);
