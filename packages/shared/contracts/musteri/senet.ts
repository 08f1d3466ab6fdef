/*
 * Describes a portfolio of promissory notes: listing, maturity summary, creation, correction,
 * status change, history and the rediscount calculation. Creation, correction and status change
 * answer with the same note record that the list returns, including its version. Those three are
 * audited, and each states how it is tied to an accounting month: by a date from its input or by a
 * stated exemption. A note is archived through a status value instead of a separate archive
 * procedure.
 */
import { z } from 'zod';
import { SENET_DURUMLARI, SENET_YONLERI } from '../../musteri/senet/notes.ts';
import { reeskontInputSchema } from '../../vergi/degerleme/inputs.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  orNone,
  reasonSchema,
  requiredDate,
} from '../fields.ts';
import { currencyFigures, noteField, ownedRecord, viewScope } from '../nakit/common.ts';
import { customerRead, nullableInt, requiredText, seenRecord } from './common.ts';

/**
 * Shared by inputs and outputs, so a direction added to `SENET_YONLERI` is accepted and returned
 * everywhere at once; the same holds for `status`.
 */
const direction = z.enum(SENET_YONLERI);
const status = z.enum(SENET_DURUMLARI);

/**
 * `acik` is sent along with `status`, so callers need not decide for themselves which statuses
 * count as open. `daysLeft` may be null and has to be told apart from 0.
 */
const noteSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  direction,
  noteNo: z.string(),
  counterparty: z.string(),
  customerId: nullableText,
  issueDate: z.string(),
  dueDate: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  status,
  statusDate: nullableText,
  note: nullableText,
  version: z.int(),
  acik: z.boolean(),
  /** Below zero once its day has passed. */
  daysLeft: nullableInt,
});
export type PromissoryNote = z.output<typeof noteSchema>;

/**
 * `asOf` is optional for both the list and the summary; the summary returns the day it used, the
 * list does not.
 */
const noteView = viewScope.extend({ asOf: isoDateSchema.optional() });

export const senetList = defineProcedure({
  name: 'senet.list',
  description: 'Senetleri vade sırasıyla verir.',
  input: noteView.extend({
    direction: direction.optional(),
    currency: currencySchema.optional(),
    status: status.optional(),
  }),
  output: z.array(noteSchema),
  ...customerRead,
});

/**
 * An empty list is also the answer for a user without access to customer data, so it does not
 * prove that the company has no open customer files.
 */
export const senetCariler = defineProcedure({
  name: 'senet.cariler',
  description:
    'Senede bağlanabilecek açık müşteri dosyalarını verir; müşteri verisine erişimi olmayana hiçbirini vermez.',
  input: z.object({ companyId: idSchema }),
  output: z.array(z.object({ id: z.string(), title: z.string(), taxNo: nullableText })),
  ...customerRead,
});

/**
 * One object for each direction, giving a count and totals for open, followed, overdue and
 * upcoming notes. The buckets in `kovalar` are marked 'gecmis' or 'yaklasan', so followed notes
 * have no bucket type of their own and appear in the `izleme` fields.
 */
const maturitiesSchema = z.object({
  direction,
  acikAdet: z.int(),
  acikToplamlar: currencyFigures,
  izlemeAdet: z.int(),
  izlemeToplamlar: currencyFigures,
  gecmisAdet: z.int(),
  gecmisToplamlar: currencyFigures,
  yaklasanAdet: z.int(),
  yaklasanToplamlar: currencyFigures,
  kovalar: z.array(
    z.object({
      id: z.string(),
      label: z.string(),
      tur: z.enum(['gecmis', 'yaklasan']),
      adet: z.int(),
      toplamlar: currencyFigures,
    }),
  ),
});
export type NoteMaturities = z.output<typeof maturitiesSchema>;

export const senetOzet = defineProcedure({
  name: 'senet.ozet',
  description: 'Bir tarihte açık olan senetleri, o günkü durumlarıyla vadelerine göre gruplar.',
  input: noteView,
  output: z.object({ asOf: z.string(), yonler: z.array(maturitiesSchema) }),
  ...customerRead,
});

/**
 * Shared by creation and correction so that both apply the same rules and messages. An amount of
 * zero is refused.
 */
const noteFields = z.object({
  companyId: idSchema,
  direction,
  noteNo: requiredText(40, 'Senedin numarasını yazın.'),
  counterparty: requiredText(200, 'Karşı tarafı yazın.'),
  customerId: orNone(idSchema),
  issueDate: requiredDate('Düzenleme tarihini seçin.'),
  dueDate: requiredDate('Senedin vadesini seçin.'),
  amountMinor: positiveMinor('Senet tutarı sıfırdan büyük olmalıdır.'),
  currency: currencySchema,
  note: noteField,
});

export const senetCreate = defineProcedure({
  name: 'senet.create',
  description: 'Portföye senet ekler. Aynı yön, numara ve karşı tarafla ikinci senet girilmez.',
  input: noteFields,
  output: noteSchema,
  permission: 'create',
  module: 'musteri',
  audit: true,
  // The issue date decides the month, not the due date: a note issued in March and due in June
  // belongs to March.
  period: ({ companyId, issueDate }) => ({ companyId, date: issueDate }),
});

/**
 * Adds the id and version of the note the user saw to the creation fields. `direction` is
 * therefore still sent, although a correction cannot change it. The month cannot be derived from
 * the input as in creation, because the old issue date is known only from the stored note; hence
 * the exemption and the check during the operation.
 */
export const senetUpdate = defineProcedure({
  name: 'senet.update',
  description: 'Portföydeki senedi düzeltir. Senedin yönü değişmez.',
  input: noteFields.extend(seenRecord.shape),
  output: noteSchema,
  permission: 'edit',
  module: 'musteri',
  audit: true,
  periodExempt:
    'Eski ve yeni düzenleme tarihinin, yalnız vade değişirse yeni vadenin ayı işlem sırasında denetlenir.',
});

export const senetSetStatus = defineProcedure({
  name: 'senet.setStatus',
  description:
    'Senedin durumunu işlem tarihi ve gerekçesiyle değiştirir. Yanlış girilen senet kapalı aydaki tarihiyle de arşive alınabilir.',
  input: ownedRecord.extend({
    status,
    statusDate: requiredDate('İşlem tarihini seçin.'),
    reason: reasonSchema,
  }),
  output: noteSchema,
  permission: 'edit',
  module: 'musteri',
  audit: true,
  // Null ties the change to no month, which lets a wrongly entered note be archived even when its
  // date falls in a closed month. Any other status is tied to the month of `statusDate`, so
  // returning a date for 'arsiv' too would block that correction.
  period: (input) =>
    input.status === 'arsiv' ? null : { companyId: input.companyId, date: input.statusDate },
});

/**
 * `status` is nullable here though it is required on the note itself, so a history view must cope
 * with versions that have none.
 */
export const senetGecmis = defineProcedure({
  name: 'senet.gecmis',
  description: 'Senedin bütün sürümlerini gerekçeleri ve işlem tarihleriyle verir.',
  input: z.object({ companyId: idSchema, id: idSchema }),
  output: z.array(
    z.object({
      version: z.int(),
      action: z.string(),
      at: z.string(),
      byName: nullableText,
      reason: nullableText,
      status: status.nullable(),
      statusDate: nullableText,
    }),
  ),
  permission: 'history',
  module: 'musteri',
});

/**
 * Used for both `eksik` and `disinda`; `neden` tells the user why a note was left out of the rows.
 */
const setAside = z.array(
  z.object({ senetId: z.string(), senetNo: z.string(), hesap: z.string(), neden: z.string() }),
);
/**
 * A null total means that there is no figure, which is not the same as a figure of zero.
 */
const total = figureDtoSchema.nullable();

/**
 * The picked fields keep the validation of the tax calculation's own input, so a change there
 * applies here as well. The notes are not an input: the answer returns them as `satirlar`, with
 * those set aside listed separately. `hesaplama` and `mizan` can be null independently, so rows
 * may arrive without a calculation or a trial balance; `mizanNedeni` can explain the latter.
 * Callers address the procedure by its `name`, which differs from the constant.
 */
export const senetReeskont = defineProcedure({
  name: 'senet.reeskontGirdisi',
  description:
    'Değerleme gününde açık olan senetlerin reeskontunu hesaplar ve o gün biten dönemin mizanıyla karşılaştırır.',
  input: reeskontInputSchema
    .pick({ degerlemeTarihi: true, faizKaynagi: true, elleOran: true, gunEsasi: true })
    .extend({ companyId: idSchema, periodId: orNone(idSchema), yalnizSatirlar: z.boolean().default(false) }),
  output: z.object({
    degerlemeTarihi: z.string(),
    satirlar: z.array(
      z.object({
        senetId: z.string(),
        aciklama: z.string(),
        hesap: z.string(),
        nominalMinor: z.int(),
        vade: z.string(),
      }),
    ),
    eksik: setAside,
    disinda: setAside,
    hesaplama: z
      .object({
        alacakReeskontu: total,
        borcReeskontu: total,
        netEtki: total,
        ozet: z.string(),
        uyarilar: z.array(z.string()),
      })
      .nullable(),
    karsilastirma: z.array(
      z.object({
        reeskontHesabi: z.string(),
        ad: z.string(),
        senetten: figureDtoSchema,
        mizan: figureDtoSchema,
        fark: figureDtoSchema,
      }),
    ),
    mizan: z.object({ runId: z.string(), periodLabel: z.string() }).nullable(),
    mizanNedeni: nullableText,
  }),
  ...customerRead,
});

export const noteContracts = [
  senetList,
  senetCariler,
  senetOzet,
  senetCreate,
  senetUpdate,
  senetSetStatus,
  senetGecmis,
  senetReeskont,
] as const;
