/*
 * Defines a support project's TÜBİTAK file as callers receive it and the two calls that write it.
 * One call saves what the user enters, including the rate in the decision letter; the other
 * freezes the rate that applies at contract time. Both answer with the same full record, so a
 * caller can replace its copy after either call. The frozen fields and supportId appear in that
 * record but are not named among the fields of the save input.
 */
import { z } from 'zod';
import { TKD_APPLICANT_ROLES, TKD_STAGES } from '../../../tesvik/tubitak/codes.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  versionSchema,
} from '../../fields.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/** The TÜBİTAK file of a support project. */
export const tkdDosyaSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  programId: nullableText,
  versionId: nullableText,
  callId: nullableText,
  stage: z.enum(TKD_STAGES),
  applicantRole: z.enum(TKD_APPLICANT_ROLES),
  preRegisteredOn: nullableText,
  entityPreApprovalOn: nullableText,
  submittedOn: nullableText,
  signedDocsOn: nullableText,
  submissionRef: nullableText,
  contractNo: nullableText,
  contractDate: nullableText,
  decisionRef: nullableText,
  decisionDate: nullableText,
  decisionRateText: nullableText,
  decisionCapMinor: nullableInt,
  frozenRateText: nullableText,
  frozenCapMinor: nullableInt,
  frozenVersionId: nullableText,
  frozenOn: nullableText,
  frozenOrigin: z.enum(['karar', 'katalog_kademe']).nullable(),
  frozenOrdinal: nullableInt,
  closedOn: nullableText,
  followUpUntil: nullableText,
  supportId: nullableText,
});

/** A share of the expenses, as a fraction of one. */
const supportRate = z
  .string()
  .regex(/^(0(\.\d{1,6})?|1(\.0{1,6})?)$/, 'Destek oranı %0 ile %100 arasında olmalıdır.');

/**
 * The decision rate is text holding a fraction: "0.75" and "1.0" pass, while "75", "1.01" and a
 * rate with seven decimals are refused. Stage and applicant role have defaults, and these apply to
 * updates too: a call that leaves out the stage arrives as 'basvuru', so an update has to send the
 * current one.
 */
export const tkdDosyaKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.dosyaKaydet',
  description:
    'Bir destek projesinin TÜBİTAK dosyasını açar ya da günceller. Karar yazısındaki oran diğer bütün oranların önüne geçer.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    projectId: idSchema,
    programId: idOrNull,
    versionId: idOrNull,
    callId: idOrNull,
    stage: z.enum(TKD_STAGES).default('basvuru'),
    applicantRole: z.enum(TKD_APPLICANT_ROLES).default('basvuran'),
    preRegisteredOn: optionalDate,
    entityPreApprovalOn: optionalDate,
    submittedOn: optionalDate,
    signedDocsOn: optionalDate,
    submissionRef: optionalText(120),
    contractNo: optionalText(120),
    contractDate: optionalDate,
    decisionRef: optionalText(120),
    decisionDate: optionalDate,
    decisionRateText: orNone(supportRate),
    decisionCapMinor: nullableMinor,
    closedOn: optionalDate,
    followUpUntil: optionalDate,
  }),
  output: tkdDosyaSchema,
  auditFields: ['companyId', 'id', 'projectId', 'stage'],
});

/**
 * Takes no rate from the caller, just the file's id, its version and a reason, so the rate to
 * freeze has to be worked out behind the call.
 */
export const tkdOranDondur = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.oranDondur',
  description:
    'Sözleşme anında geçerli destek oranını dosyaya bir kez yazar; sonradan değişen çağrı ya da katalog kuralı onu değiştirmez.',
  input: z.object({ ...companyInput, id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: tkdDosyaSchema,
  auditFields: ['companyId', 'id'],
});
