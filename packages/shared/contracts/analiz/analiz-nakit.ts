/*
 * Describes the question and the answer for a period's cash flow as bank statements show it. The
 * caller sends only a run's id; the answer first tells whether the flow is available and how much
 * of the accounts' time the statements cover, then gives the lines, the totals by activity and the
 * opening and closing cash. A bridge sets these figures beside those of the indirect method and
 * explains the differences. The allowed states, line kinds and flow classes are imported lists, so
 * a code added there is accepted here as well.
 */
import { z } from 'zod';
import { CASH_FLOW_CLASS_CODES } from '../../analiz/tablolar/cash-flow-classes.ts';
import { COVERAGE_STATES } from '../../analiz/tablolar/direct-cash-flow/coverage.ts';
import { DIRECT_LINE_KINDS } from '../../analiz/tablolar/direct-cash-flow/direct-cash-flow.ts';
import { FIGURE_STATUSES } from '../../money/figure.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

/**
 * There are two pairs of `available` and `reason`: the outer one is for the whole statement, the
 * one in `bridge` for the comparison with the indirect method, so a screen must check both.
 * Coverage, activities and cash stay required when `available` is false and still need figures.
 * `inflow`, `outflow` and `lineCount` are null where a line has none, which differs from zero. The
 * run is named by its id and period label only, not by a run summary as in the other views.
 */
export const analizNakitAkimDogrudan = defineProcedure({
  name: 'analiz.nakitAkimDogrudan',
  description:
    'Bir çalıştırmanın döneminin nakit akışını banka ekstrelerinden doğrudan yöntemle verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    runId: z.string(),
    companyId: z.string(),
    periodLabel: z.string(),
    periodStart: z.string(),
    periodEnd: z.string(),
    periodDays: z.int(),
    available: z.boolean(),
    reason: z.string().nullable(),
    status: z.enum(FIGURE_STATUSES),
    statementCount: z.int(),
    coverage: z.object({
      ratio: figureDtoSchema,
      full: z.boolean(),
      coveredAccountDays: z.int(),
      totalAccountDays: z.int(),
      coveredAccounts: z.int(),
      totalAccounts: z.int(),
      accounts: z.array(
        z.object({
          accountId: z.string(),
          label: z.string(),
          currency: z.string(),
          state: z.enum(COVERAGE_STATES),
          coveredDays: z.int(),
          periodDays: z.int(),
          coveredFrom: z.string().nullable(),
          coveredTo: z.string().nullable(),
          lineCount: z.int(),
          note: z.string().nullable(),
        }),
      ),
    }),
    lines: z.array(
      z.object({
        key: z.string(),
        label: z.string(),
        kind: z.enum(DIRECT_LINE_KINDS),
        figure: figureDtoSchema,
        flowClass: z.enum(CASH_FLOW_CLASS_CODES).nullable(),
        inflow: z.string().nullable(),
        outflow: z.string().nullable(),
        lineCount: z.int().nullable(),
        note: z.string().nullable(),
      }),
    ),
    activities: z.object({
      isletme: figureDtoSchema,
      yatirim: figureDtoSchema,
      finansman: figureDtoSchema,
      netDegisim: figureDtoSchema,
    }),
    cash: z.object({
      statementOpening: figureDtoSchema,
      statementClosing: figureDtoSchema,
      ledgerOpening: figureDtoSchema,
      ledgerClosing: figureDtoSchema,
      outsideOpening: figureDtoSchema,
      outsideClosing: figureDtoSchema,
    }),
    bridge: z.object({
      available: z.boolean(),
      reason: z.string().nullable(),
      rows: z.array(
        z.object({
          key: z.string(),
          label: z.string(),
          indirect: figureDtoSchema,
          direct: figureDtoSchema,
          difference: figureDtoSchema,
        }),
      ),
      reasons: z.array(
        z.object({ key: z.string(), label: z.string(), amount: figureDtoSchema, text: z.string() }),
      ),
      summary: z.string(),
    }),
    /** Movements that no rule sorts into a class. */
    unclassifiedCount: z.int(),
    /** Movements whose class a user has set. */
    overriddenCount: z.int(),
    warnings: z.array(z.string()),
    comments: z.array(z.string()),
  }),
  permission: 'read',
  module: 'analiz',
});
export type DirectCashflowDto = z.output<(typeof analizNakitAkimDogrudan)['output']>;

/**
 * A list of one, in the same tuple form as the other contract lists.
 */
export const analizNakitContracts = [analizNakitAkimDogrudan] as const;
