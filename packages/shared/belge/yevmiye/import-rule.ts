import { z } from 'zod';
import { parseJson } from '../../wire/parse-json.ts';

const voucherTypes = z.array(z.string().max(100)).max(20).default([]);

const importRuleSchema = z.object({
  periodStart: z.string().default(''),
  periodEnd: z.string().default(''),
  openingRule: z.enum(['devir', 'haric']).default('devir'),
  // Only "haric" leaves closing vouchers out.
  closingRule: z.enum(['dahil', 'haric']).catch('dahil').default('haric'),
  openingValues: voucherTypes,
  closingValues: voucherTypes,
  /** Rows without a readable date or account, which are not stored. */
  gecersizSatir: z.int().default(0),
  /** Reading stopped at the limit of rows. */
  kesildi: z.boolean().default(false),
  /** What the source itself tells of its rows. */
  kaynakOzeti: z.object({ satir: z.int(), borc: z.string(), alacak: z.string() }).nullable().default(null),
});
export type ImportRule = z.output<typeof importRuleSchema>;

/** How a journal was imported; the usual way when what is stored can't be read. */
export const ruleOf = ({ ruleJson }: { ruleJson: string }): ImportRule =>
  importRuleSchema.safeParse(parseJson(ruleJson)).data ?? importRuleSchema.parse({});
