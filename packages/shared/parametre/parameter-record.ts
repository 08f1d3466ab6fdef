import { z } from 'zod';
import { nullableText, recordMetaSchema } from '../contracts/fields.ts';
import {
  CALL_STATUSES,
  PARAMETER_DOCUMENT_TYPES,
  PARAMETER_SOURCE_KINDS,
  PARAMETER_STATUSES,
  PARAMETER_VALUE_TYPES,
  PARAMETER_VERIFICATION_LEVELS,
  PROGRAM_STATUSES,
} from './record-values.ts';
import { PARAMETER_STATE_KINDS } from './versions.ts';

/** One version of a legal parameter, as the user who asks may see and handle it. */
export const parameterSchema = recordMetaSchema.extend({
  id: z.string(),
  code: z.string(),
  category: z.string(),
  name: z.string(),
  valueType: z.enum(PARAMETER_VALUE_TYPES),
  value: z.string(),
  unit: nullableText,
  validFrom: z.string(),
  validTo: nullableText,
  /** The last day on which it applies, also when only a later version ends it. */
  effectiveTo: nullableText,
  basis: z.string(),
  officialSource: nullableText,
  status: z.enum(PARAMETER_STATUSES),
  enteredBy: z.string(),
  enteredByName: z.string(),
  approvedBy: nullableText,
  approvedByName: nullableText,
  approvedAt: nullableText,
  packageVersion: nullableText,
  note: nullableText,
  /** In force today, or on the day that was asked about. */
  isCurrent: z.boolean(),
  sourceKind: z.enum(PARAMETER_SOURCE_KINDS),
  verification: z.enum(PARAMETER_VERIFICATION_LEVELS),
  stateKind: z.enum(PARAMETER_STATE_KINDS),
  stateLabel: z.string(),
  documentType: z.enum(PARAMETER_DOCUMENT_TYPES).nullable(),
  article: nullableText,
  accessedAt: nullableText,
  sourceVersion: nullableText,
  institution: nullableText,
  programId: nullableText,
  callId: nullableText,
  documentVersion: nullableText,
  documentHash: nullableText,
  checkedAt: nullableText,
  checkedByName: nullableText,
  programStatus: z.enum(PROGRAM_STATUSES).nullable(),
  callStatus: z.enum(CALL_STATUSES).nullable(),
  changeReason: nullableText,
  /** When it applies; always without any. */
  conditions: z.array(z.object({ field: z.string(), value: z.string() })),
  /** The names of what its source record lacks. */
  missingSourceFields: z.array(z.string()),
  /** Another version starts on the same day: neither is chosen silently. */
  conflict: z.boolean(),
  /** Why this user can't approve it; null when he can. */
  approveBlockedReason: nullableText,
  passivateBlockedReason: nullableText,
});
export type ParameterRecord = z.output<typeof parameterSchema>;
