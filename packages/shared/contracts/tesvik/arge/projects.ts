/*
 * Contracts that tie an existing support project to the deduction: a link that sets its path and
 * activity kind, and an order that records the contract, the two parties and their shares. Both
 * refer to the project by id and leave the project's own data out. The link is what says by which
 * path and under which kind of deduction the project's expenses enter, while the order only
 * matters where the work was commissioned. views.ts returns the two side by side.
 */
import { z } from 'zod';
import {
  ARGE_IND_ACTIVITY_KINDS,
  ARGE_IND_NOTIFICATIONS,
  ARGE_IND_OUTCOMES,
  ARGE_IND_PATHS,
  ARGE_IND_SIDES,
} from '../../../tesvik/arge/records.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  optionalPercent,
  PERIOD_EXEMPT,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/**
 * The literal types from `as const` reach both contracts through the spread.
 */
const WRITE = { permission: 'edit', module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/**
 * `centerId` may be null because a project can qualify on its own, without a centre. The `link` in
 * views.ts is this record, or null for a project that hasn't been tied yet.
 */
export const argeIndProjeBagiSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  centerId: nullableText,
  beneficiaryPath: z.enum(ARGE_IND_PATHS),
  activityKind: z.enum(ARGE_IND_ACTIVITY_KINDS),
  outcome: z.enum(ARGE_IND_OUTCOMES),
  outcomeDate: nullableText,
  orderBased: z.boolean(),
  transferredOn: nullableText,
  transferNote: nullableText,
});

/**
 * Path and activity kind have no default and must be chosen. `outcome` starts as 'devam' and
 * `orderBased` as false, so a minimal save describes a running project that nobody ordered.
 */
export const argeIndProjeBagiKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.projeBagiKaydet',
  description:
    'Bir destek projesinin giderlerinin hangi yolla ve hangi indirim koluna gireceğini belirler. Her projenin tek etkin bağı olur.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      projectId: idSchema,
      centerId: idOrNull,
      beneficiaryPath: z.enum(ARGE_IND_PATHS),
      activityKind: z.enum(ARGE_IND_ACTIVITY_KINDS),
      outcome: z.enum(ARGE_IND_OUTCOMES).default('devam'),
      outcomeDate: optionalDate,
      orderBased: z.boolean().default(false),
      transferredOn: optionalDate,
      transferNote: optionalText(300),
    })
    .superRefine(({ beneficiaryPath, centerId, outcome, outcomeDate }, issues) => {
      // Written as "anything but 'destekli_proje'", so a path added to the enum later will demand
      // a centre until it is excepted here. A centre sent along with 'destekli_proje' is accepted.
      if (beneficiaryPath !== 'destekli_proje' && !centerId)
        issueAt(issues, ['centerId'], 'Ar-Ge ve tasarım merkezi yollarında merkez seçilmelidir.');
      // Only a failed outcome needs its date; other outcomes may leave it empty.
      if (outcome === 'basarisiz' && !outcomeDate)
        issueAt(issues, ['outcomeDate'], 'Başarısız proje için sonuç tarihi yazılmalıdır.');
    }),
  output: argeIndProjeBagiSchema,
  auditFields: ['companyId', 'id', 'projectId', 'beneficiaryPath', 'activityKind'],
});

/**
 * The two shares are separate nullable texts. If one is 60 and the other null, the missing one
 * must not be read as 40; `shareState` in views.ts reports how the pair stands.
 */
export const argeIndSiparisSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  ordererPartyId: nullableText,
  performerPartyId: nullableText,
  contractRef: nullableText,
  contractDate: nullableText,
  ordererSide: z.enum(ARGE_IND_SIDES),
  performerSide: z.enum(ARGE_IND_SIDES),
  ordererSharePercent: nullableText,
  performerSharePercent: nullableText,
  shareBasis: nullableText,
  notification: z.enum(ARGE_IND_NOTIFICATIONS),
  notificationDate: nullableText,
  notificationRef: nullableText,
});

/**
 * No check between fields here: an order may be saved half filled, with 'belirsiz' for both sides
 * and for the notification. What is still lacking comes back as `issues` on the order in views.ts.
 */
export const argeIndSiparisKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.siparisKaydet',
  description:
    'Siparişe dayalı Ar-Ge ya da tasarımın sözleşmesini ve tarafların indirim paylarını kaydeder. Yazılmayan pay varsayılmaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    projectId: idSchema,
    ordererPartyId: idOrNull,
    performerPartyId: idOrNull,
    contractRef: optionalText(120),
    contractDate: optionalDate,
    ordererSide: z.enum(ARGE_IND_SIDES).default('belirsiz'),
    performerSide: z.enum(ARGE_IND_SIDES).default('belirsiz'),
    ordererSharePercent: optionalPercent,
    performerSharePercent: optionalPercent,
    shareBasis: optionalText(300),
    notification: z.enum(ARGE_IND_NOTIFICATIONS).default('belirsiz'),
    notificationDate: optionalDate,
    notificationRef: optionalText(120),
  }),
  output: argeIndSiparisSchema,
  auditFields: ['companyId', 'id', 'projectId', 'notification'],
});
