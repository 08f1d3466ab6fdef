import { z } from 'zod';

/** What a reading of outside data comes to, in words for the user. */
export const verdictSchema = z.object({
  duzey: z.enum(['eksik', 'dikkat', 'iyi']),
  /** One sentence. */
  yargi: z.string(),
  dikkat: z.array(z.string()),
  /** The next steps. */
  yolGosterme: z.array(z.string()),
});
export type Verdict = z.output<typeof verdictSchema>;

/** A sentence that begins with a count, or none when there is nothing to count. */
export const counted = (count: number, rest: string): string[] => (count > 0 ? [`${count} ${rest}`] : []);
