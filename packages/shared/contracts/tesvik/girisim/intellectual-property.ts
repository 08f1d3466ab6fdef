/*
 * Covers intellectual property rights, the income they bring and the tasks they call for. Income
 * and tasks each name their right through assetId, so the right has to be saved first. The three
 * save contracts build input and output from shared field objects, and the read contract nests the
 * same output schemas, grouping incomes and tasks under their right together with the exemption
 * worked out for each income.
 */
import { z } from 'zod';
import { ARGE_IND_SIDES } from '../../../tesvik/arge/records.ts';
import {
  GIRIS_IP_DECISIONS,
  GIRIS_IP_HOLDERS,
  GIRIS_IP_INCOME_KINDS,
  GIRIS_IP_STAGES,
  GIRIS_IP_SUPPORTS,
  GIRIS_IP_TASK_KINDS,
  GIRIS_IP_TYPES,
  GIRIS_TRI_STATES,
} from '../../../tesvik/girisim/ip-values.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { minorSchema, nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, optionalDate, optionalText, requiredDate } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { idOrNull, SUPPORT_WRITE, scopeInput } from '../records.ts';
import {
  girisViewSchema,
  issuesSchema,
  nameField,
  recordInput,
  recordOutput,
  TESVIK_READ,
  textsSchema,
} from './view.ts';

/**
 * projectId is kept out because input and output treat it differently; the two schemas below add
 * it each in their own way. Unanswered questions get "belirsiz" or "bilinmiyor", so a missing
 * answer is not taken for a no.
 */
const assetFields = {
  title: nameField('Hak adı en az 2 karakter olmalıdır.'),
  ipType: z.enum(GIRIS_IP_TYPES),
  stage: z.enum(GIRIS_IP_STAGES).default('hazirlaniyor'),
  holder: z.enum(GIRIS_IP_HOLDERS).default('belirsiz'),
  officeRef: optionalText(120),
  applicationOn: optionalDate,
  registeredOn: optionalDate,
  protectionEndsOn: optionalDate,
  argeInTurkey: z.enum(GIRIS_TRI_STATES).default('belirsiz'),
  supportState: z.enum(GIRIS_IP_SUPPORTS).default('bilinmiyor'),
  tgbOverlap: z.enum(GIRIS_TRI_STATES).default('belirsiz'),
  ttoNote: optionalText(500),
};
export const girisIpAssetSchema = recordOutput({ projectId: idOrNull, ...assetFields });

/**
 * Here projectId may be missing as well as null, and the two differ: a missing key leaves the
 * stored link alone, while null is an explicit value. Replacing this with a field that turns a
 * missing key into null would lose that difference.
 */
export const girisFikriHakKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.fikriHakKaydet',
  description: 'Patent, faydalı model, marka, tasarım ya da başka bir fikrî hakkı kaydeder.',
  // Without a project the link that a record has stays.
  input: recordInput({ ...assetFields, projectId: idSchema.nullable().optional() }),
  output: girisIpAssetSchema,
  auditFields: ['companyId', 'id', 'ipType', 'stage'],
});

const ASSET = 'Önce bir fikrî hak ekleyin ve seçin.';
/**
 * Any value that is not a ULID, including an empty selection, gives the same sentence, which tells
 * the user to add and choose a right first.
 */
const assetId = z.ulid(ASSET);

/**
 * The whole income and the part attributed to the invention are separate, because the exemption is
 * based on the attributed part. That part may be null, so income can be recorded before the
 * attribution is known; attributionBasis holds the grounds for it.
 */
const incomeFields = {
  assetId,
  incomeOn: requiredDate('Gelir tarihini seçin.'),
  kind: z.enum(GIRIS_IP_INCOME_KINDS),
  counterpartySide: z.enum(ARGE_IND_SIDES).default('belirsiz'),
  counterpartyName: optionalText(160),
  amountMinor: minorSchema,
  attributedMinor: nullableMinor,
  attributionBasis: optionalText(300),
  documentRef: optionalText(120),
};
export const girisIpIncomeSchema = recordOutput(incomeFields);

export const girisIpGelirKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.ipGelirKaydet',
  description:
    'Bir fikrî haktan elde edilen geliri kaydeder. İstisna, buluşa atfedilen kazanç üzerinden hesaplanır.',
  input: recordInput(incomeFields),
  output: girisIpIncomeSchema,
  auditFields: ['companyId', 'id', 'assetId', 'incomeOn'],
});

/**
 * The title needs three characters, so the least length is passed to nameField, whose own default
 * is two; message and number must change together.
 */
const taskFields = {
  assetId,
  kind: z.enum(GIRIS_IP_TASK_KINDS),
  title: nameField('Görev adı en az 3 karakter olmalıdır.', 3),
  dueOn: optionalDate,
  done: z.boolean().default(false),
  doneOn: optionalDate,
  feeMinor: nullableMinor,
  reference: optionalText(120),
};
export const girisIpTaskSchema = recordOutput(taskFields);

export const girisIpGorevKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.ipGorevKaydet',
  description: 'Bir fikrî hak için yapılacak işi kaydeder; tamamlanan işin tarihi yazılır.',
  input: recordInput(taskFields).superRefine(({ done, doneOn }, issues) => {
    // Runs on the parsed object, where a missing done has already become false. done true without
    // a date is refused, with the message placed on doneOn so that the form can show it at that
    // field. A date with done false passes, as this rule looks one way only.
    if (done && !doneOn) issueAt(issues, ['doneOn'], 'Tamamlanan görev için tamamlanma tarihini yazın.');
  }),
  output: girisIpTaskSchema,
  auditFields: ['companyId', 'id', 'assetId', 'done'],
});

/**
 * Each income carries a decision with its reasons beside the exemption figure, so a screen can
 * explain a result instead of showing only a number. issues belongs to the right as a whole, not
 * to a single income.
 */
export const girisFikriHaklar = defineProcedure({
  ...TESVIK_READ,
  name: 'giris.fikriHaklar',
  description: 'Fikrî hakları gelirleri, istisna ön hesabı ve görevleriyle verir.',
  input: scopeInput,
  output: girisViewSchema.extend({
    assets: z.array(
      z.object({
        asset: girisIpAssetSchema,
        issues: issuesSchema,
        support: z.object({ state: z.enum(GIRIS_IP_SUPPORTS), text: z.string() }),
        incomes: z.array(
          z.object({
            income: girisIpIncomeSchema,
            decision: z.enum(GIRIS_IP_DECISIONS),
            reasons: textsSchema,
            exemption: figureDtoSchema,
          }),
        ),
        tasks: z.array(girisIpTaskSchema),
      }),
    ),
  }),
});
export type FikriHaklarView = z.output<typeof girisFikriHaklar.output>;
