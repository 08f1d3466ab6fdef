/*
 * Defines the stored file of an Ar-Ge or design center and the procedure that adds or updates it.
 * Input is checked field by field, and `superRefine` adds the rules that one field alone can't
 * show: which phase needs which number or date. The answer is the whole stored record, in the
 * schema from which `ArgeMerkezi` is derived.
 */
import { z } from 'zod';
import {
  ARGE_IND_CENTER_KINDS,
  ARGE_IND_FILE_PHASES,
  ARGE_IND_SEPARATION_STATES,
  ARGE_IND_STAFF_ROLES,
  type ArgeFilePhase,
} from '../../tesvik/arge/records.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, optionalDate, optionalText } from '../fields.ts';
import { issueAt } from '../rules/issue-at.ts';
import { companyInput, idOrNull, PERIOD_EXEMPT, supportRecordSchema, updateFields } from './records.ts';

/**
 * Serves the stored record and the input alike. An empty list is valid, but the field itself must
 * be sent, and a role named twice isn't refused.
 */
const roleListSchema = z.array(z.enum(ARGE_IND_STAFF_ROLES));

export const argeIndMerkezSchema = supportRecordSchema.extend({
  companyId: z.string(),
  workplaceId: nullableText,
  centerKind: z.enum(ARGE_IND_CENTER_KINDS),
  name: z.string(),
  filePhase: z.enum(ARGE_IND_FILE_PHASES),
  applicationDate: nullableText,
  applicationRef: nullableText,
  certificateRef: nullableText,
  certificateDate: nullableText,
  organizationNote: nullableText,
  physicalSeparation: z.enum(ARGE_IND_SEPARATION_STATES),
  functionalSeparation: z.enum(ARGE_IND_SEPARATION_STATES),
  sectorLabel: nullableText,
  staffParamCode: nullableText,
  regulationDate: nullableText,
  minimumRoles: roleListSchema,
  activityReportDueOn: nullableText,
  lastActivityReportOn: nullableText,
  lastAuditOn: nullableText,
  renewalDueOn: nullableText,
  suspendedOn: nullableText,
  cancelledOn: nullableText,
});
export type ArgeMerkezi = z.output<typeof argeIndMerkezSchema>;

/**
 * Typed as a list of all phases, so that `includes` accepts any `filePhase`; a narrower literal
 * tuple wouldn't compile there. 'askida' and 'iptal' aren't in it: such a file passes without a
 * certificate number.
 */
const CERTIFIED_PHASES: readonly ArgeFilePhase[] = ['belgelendi', 'denetimde', 'yenileme_bekliyor'];
/**
 * The anchors make the whole text count: "AB_12" passes, while "Ab_12", "AB" and a code with "İ"
 * don't.
 */
const PARAMETER_CODE = /^[A-Z0-9_]{3,80}$/;

/**
 * Defaults apply to updates as well: a save that leaves out `filePhase` arrives as 'hazirlaniyor',
 * whatever is stored, so a form must send the present phase.
 */
export const argeIndMerkezKaydet = defineProcedure({
  name: 'argeInd.merkezKaydet',
  description:
    'Ar-Ge ya da tasarım merkezi dosyasını ekler veya günceller. Başvuru belge yerine geçmez; asgari personel sayısı seçilen yasal parametreden okunur.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      workplaceId: idOrNull,
      centerKind: z.enum(ARGE_IND_CENTER_KINDS),
      name: z.string().trim().min(2, 'Merkez adı en az 2 karakter olmalıdır.').max(160),
      filePhase: z.enum(ARGE_IND_FILE_PHASES).default('hazirlaniyor'),
      applicationDate: optionalDate,
      applicationRef: optionalText(120),
      certificateRef: optionalText(120),
      certificateDate: optionalDate,
      organizationNote: optionalText(1000),
      physicalSeparation: z.enum(ARGE_IND_SEPARATION_STATES).default('belirsiz'),
      functionalSeparation: z.enum(ARGE_IND_SEPARATION_STATES).default('belirsiz'),
      sectorLabel: optionalText(120),
      staffParamCode: optionalText(80),
      regulationDate: optionalDate,
      /** The staff that counts; without any nothing is compared. */
      minimumRoles: roleListSchema,
      activityReportDueOn: optionalDate,
      lastActivityReportOn: optionalDate,
      lastAuditOn: optionalDate,
      renewalDueOn: optionalDate,
      suspendedOn: optionalDate,
      cancelledOn: optionalDate,
    })
    .superRefine(({ filePhase, certificateRef, suspendedOn, cancelledOn, staffParamCode }, issues) => {
      // The checks are independent, so one save can report several fields: 'belgelendi' without a
      // number and with the code "ab" gives two issues, each at its own field. Null and an empty
      // text both count as missing.
      if (CERTIFIED_PHASES.includes(filePhase) && !certificateRef)
        issueAt(
          issues,
          ['certificateRef'],
          'Belgelendi ve sonraki aşamalar için merkez belge numarası yazılmalıdır; başvuru yapılmış olması belge anlamına gelmez.',
        );
      // Demands the date in this phase but doesn't refuse it in others, so a file that is active
      // again may keep its old suspension date.
      if (filePhase === 'askida' && !suspendedOn)
        issueAt(issues, ['suspendedOn'], 'Askı aşaması için askıya alma tarihi yazılmalıdır.');
      if (filePhase === 'iptal' && !cancelledOn)
        issueAt(issues, ['cancelledOn'], 'İptal aşaması için iptal tarihi yazılmalıdır.');
      // The code is optional; without this first test an absent one would be matched against the
      // pattern and refused.
      if (staffParamCode && !PARAMETER_CODE.test(staffParamCode))
        issueAt(
          issues,
          ['staffParamCode'],
          'Parametre kodu büyük harf, rakam ve alt çizgiden oluşmalıdır (ör. Parametreler ekranındaki kod).',
        );
    }),
  output: argeIndMerkezSchema,
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  auditFields: ['companyId', 'id', 'centerKind', 'filePhase'],
});
