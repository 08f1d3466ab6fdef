import { z } from 'zod';

export const reportCodeSchema = z.string().min(1).max(100);

/** Which keys and values a report takes only its definition knows: they are checked when it is built. */
export const reportParamsSchema = z.record(
  z.string(),
  z.union([z.string(), z.number(), z.boolean()]).nullish(),
);
