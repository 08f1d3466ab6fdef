// An evaluation, in the one form in which it is computed, sent to the window and saved.
import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { AUDIT_INPUT_KINDS } from './inputs.ts';
import { AUDIT_AGENCIES, AUDIT_LEVELS } from './labels.ts';
import { auditSourceSchema } from './sources.ts';

const text = z.string();
/**
 * The key must be present even when there is no value: null passes, a missing key does not.
 */
const maybe = text.nullable();
const texts = z.array(text);
const level = z.enum(AUDIT_LEVELS);
const input = z.enum(AUDIT_INPUT_KINDS);
const agency = z.enum(AUDIT_AGENCIES);

/**
 * A threshold as it stood when the finding was made, with its standing and legal basis, so that a
 * saved result can be explained without looking the parameter up again. The value is text and may
 * be null.
 */
const thresholdSchema = z.object({
  code: text,
  value: maybe,
  status: z.enum(['onayli', 'dogrulanmali', 'yok']),
  basis: maybe,
  officialSource: maybe,
  validFrom: maybe,
});
export type ThresholdRef = z.output<typeof thresholdSchema>;

/**
 * Carries its own copy of the scenario's texts beside the computed level and value, so a saved
 * finding reads the same after the catalogue changes. Here applicability may be absent, whereas on
 * the whole result it must be given, if only as null.
 */
const findingSchema = z.object({
  code: text,
  title: text,
  family: text,
  agencies: z.array(agency),
  level,
  weight: z.int(),
  value: figureDtoSchema,
  valueText: text,
  thresholds: z.array(thresholdSchema),
  thresholdText: text,
  reason: text,
  remedy: text,
  evidence: texts,
  documents: texts,
  whatItChecks: text,
  inputs: z.array(input),
  missingInputs: z.array(input),
  sources: z.array(auditSourceSchema),
  origin: z.enum(['senaryo', 'vergi_riski']),
  applicability: z
    .object({
      status: z.enum(['uygulanir', 'kismen', 'uygulanmaz']),
      statusLabel: text,
      reason: text,
      alternative: maybe,
      alternativeTitle: maybe,
    })
    .optional(),
});
export type AuditFinding = z.output<typeof findingSchema>;

/**
 * A record keyed by an enum wants all its keys, so counts must name all four levels, with 0 where
 * there is no finding.
 */
const scoreSchema = z.object({
  view: z.enum(['VDK', 'GIB', 'UYUM']),
  computed: z.int(),
  total: z.int(),
  counts: z.record(level, z.int()),
  score: figureDtoSchema,
  level,
  coverage: text,
  note: text,
});
export type ViewScore = z.output<typeof scoreSchema>;

/**
 * The types below are derived from this schema, so a field is changed here and nowhere else. A new
 * required field would make results saved earlier fail to parse; make it optional if they must
 * stay readable.
 */
export const auditResultSchema = z.object({
  packVersion: text,
  asOf: text,
  periodEnd: text,
  findings: z.array(findingSchema),
  scores: z.object({ VDK: scoreSchema, GIB: scoreSchema, UYUM: scoreSchema }),
  heatmap: z.array(z.object({ family: text, agency, level, count: z.int(), codes: texts })),
  readiness: z.array(
    z.object({
      input,
      label: text,
      where: text,
      status: z.enum(['var', 'kismi', 'yok']),
      scenarioCount: z.int(),
      detail: text,
    }),
  ),
  parameters: z.object({ used: z.int(), unverified: z.int(), missing: texts }),
  /** None for balance-sheet books. */
  applicability: z
    .object({
      bookType: text,
      total: z.int(),
      applicable: z.int(),
      partial: z.int(),
      notApplicable: z.int(),
      share: maybe,
      text,
      note: text,
    })
    .nullable(),
});
export type AuditRiskResult = z.output<typeof auditResultSchema>;

/**
 * True also for 'kismen' and for a finding without applicability: only an explicit 'uygulanmaz'
 * takes it out.
 */
export const applies = ({ applicability }: AuditFinding): boolean => applicability?.status !== 'uygulanmaz';
