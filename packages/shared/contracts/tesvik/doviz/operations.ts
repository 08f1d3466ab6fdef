/*
 * Declares the request and response shapes for a company's foreign-currency conversion support
 * files. Each procedure pairs a zod input with an output and takes its access settings from READ
 * or WRITE; no calculation or storage happens here. A file holds items, sales and limit entries,
 * while documents and payments hang on a sale and are addressed by its id. Field groups such as
 * correction, rateFields and saleFields are spread into several inputs, so changing one changes
 * every procedure that uses it. The array at the end gathers the procedures for whoever registers
 * or calls them.
 */
import { z } from 'zod';
import { DD_HEDEF_DURUMLAR, DD_ISLEM_TURLERI } from '../../../parametre/doviz/islem-turleri.ts';
import { DD_ALAN_KAYNAKLARI } from '../../../tesvik/doviz/alan-kaynaklari.ts';
import {
  DD_LIMIT_KAYIT_TURLERI,
  DD_LIMIT_KAYNAKLARI,
  DD_LIMIT_TURLERI,
} from '../../../tesvik/doviz/limit.ts';
import { DD_ODEME_TURLERI } from '../../../tesvik/doviz/odemeler.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { minorSchema, nullableMinor, positiveMinor, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
  versionSchema,
} from '../../fields.ts';
import { companyInput, idOrNull, PERIOD_EXEMPT } from '../records.ts';
import {
  ddBelgeSchema,
  ddDestekSchema,
  ddDosyaSchema,
  ddIslemSchema,
  ddKalemSchema,
  ddLimitKaydiSchema,
  ddOdemeSchema,
  dosyaDurumuSchema,
} from './file-state.ts';

/** The screen stands among the calculators, which everyone who works on taxes has. */
const READ = { permission: 'read', module: 'uyum' } as const;
/**
 * Spread as the last entry in the writing procedures, so its keys win over the same keys written
 * above it. An exception has to stand after the spread, as dovizBelgeIndir does with permission.
 */
const WRITE = { permission: 'edit', module: 'uyum', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/** Without an id a record is added; a correction names the version that was read, and why. */
const correction = {
  id: idSchema.optional(),
  version: versionSchema.optional(),
  reason: reasonSchema.optional(),
};

/** A correction's reason, for the forms that ask for it. */
export const duzeltmeGerekcesi = z
  .string('Düzeltme gerekçesi en az 5 karakter olmalıdır.')
  .trim()
  .min(5, 'Düzeltme gerekçesi en az 5 karakter olmalıdır.')
  .max(500, 'Gerekçe en fazla 500 karakter olabilir.');

/**
 * For work inside one file: the id is required here, while dovizDurum and dovizSimule also take
 * null.
 */
const fileInput = { ...companyInput, fileId: idSchema };
/**
 * Documents and payments name only their sale; no fileId travels with them, so the file has to be
 * found through the sale.
 */
const transactionInput = { ...companyInput, transactionId: idSchema };

/**
 * The default steps in only when the key is absent; a null or an unlisted value is refused.
 */
const sourceInput = z.enum(DD_ALAN_KAYNAKLARI).default('elle');
const noteInput = optionalText(2000);
const longNote = optionalText(500);
const nameInput = optionalText(160);
/**
 * Whole minor units, with zero allowed, unlike the sale amount, which must be above zero. A
 * fraction such as 10.5 is refused, not rounded.
 */
const amountInput = z.int('Tutarı yazın.').min(0, 'Tutar negatif olamaz.');
/**
 * Decimals travel as text, which keeps digits a binary float would round. The pattern wants one to
 * twelve digits, then optionally a point and one to twelve more: 40.5 and 40 match, while 40,5 and
 * .5 and 40. do not.
 */
const decimalText = (message: string) => orNone(z.string().regex(/^-?\d{1,12}(\.\d{1,12})?$/, message));
/**
 * rateUnit is the quantity of currency that the rate is quoted for. It becomes 1 when absent, even
 * if no rate is given, so a rate sent alone stands for a single unit.
 */
const rateFields = {
  rate: decimalText('Kuru 40,5 biçiminde yazın.'),
  rateUnit: z.int().min(1, 'Kurun miktar birimi en az 1 olmalıdır.').max(1_000_000).default(1),
  rateSource: optionalText(200),
};

/**
 * Shared by dovizSimule and dovizIslemKaydet, so a sale can be tried out and then saved with the
 * same fields. The commission is a fraction, not a percentage: 12.5% is 0.125, and the pattern
 * takes 0, 0.125, 1 and 1.0 but refuses 1.01 and 12.5. A missing deductions list becomes an empty
 * one, and a deduction counts as unverified unless the caller says otherwise. Deduction names are
 * trimmed before their length is checked, so spaces do not help to reach two characters.
 */
const saleFields = {
  kind: z.enum(DD_ISLEM_TURLERI, 'İşlem türünü seçin.'),
  saleDate: requiredDate('İşlem tarihini seçin.'),
  basisDate: optionalDate,
  currency: currencySchema,
  amountMinor: positiveMinor('Satış tutarını sıfırdan büyük yazın.'),
  ...rateFields,
  bankId: idOrNull,
  bankName: nameInput,
  principalBeneficiary: nameInput,
  supportBeneficiary: nameInput,
  commissionRate: orNone(
    z
      .string()
      .regex(/^(0(\.\d{1,12})?|1(\.0+)?)$/, 'Komisyon oranı 0 ile 1 arasında olmalıdır (%12,5 için 0,125).'),
  ),
  deductions: z
    .array(
      z.object({
        name: z.string().trim().min(2, 'Kesinti adını yazın.').max(120),
        amountMinor: minorSchema,
        verified: z.boolean().default(false),
      }),
    )
    .max(50)
    .default([]),
};

/**
 * Both the company's list of files and the state of one file come back in a single answer.
 * selected can be null, and so can the suggested total assets, so a caller must handle a company
 * with nothing to show. includeArchived and sales change what is listed, not what is counted;
 * totals must therefore not be rebuilt from the listed sales. salesOffset starts at 0.
 */
export const dovizDurum = defineProcedure({
  name: 'dovizDonusum.durum',
  description:
    'Şirketin döviz dönüşüm desteği dosyalarını ve seçilen dosyanın durumunu verir: pozisyon, satışlar, belgeler, limitler.',
  input: z.object({
    ...companyInput,
    fileId: idOrNull,
    periodId: idOrNull,
    /** Also lists archived items, sales and limit entries; they never count. */
    includeArchived: z.boolean().default(false),
    /** "basvuru": only the sales that are being prepared or lack a document are listed; all of them count. */
    sales: z.enum(['tumu', 'basvuru']).default('tumu'),
    salesOffset: z.int().min(0).default(0),
  }),
  output: z.object({
    files: z.array(
      z.object({
        id: z.string(),
        label: z.string(),
        formDate: z.string(),
        status: z.enum(['aktif', 'arsiv']),
      }),
    ),
    selected: dosyaDurumuSchema.nullable(),
    suggestions: z.object({ totalAssets: figureDtoSchema.nullable(), sourceLabel: nullableText }),
    reason: nullableText,
  }),
  ...READ,
});

/**
 * Needs only the read permission, because nothing is stored; for the same reason the input has no
 * id, version or reason. A null fileId lets a sale be calculated without naming a file.
 */
export const dovizSimule = defineProcedure({
  name: 'dovizDonusum.simule',
  description: 'Bir döviz satışının desteğini hesaplar. Kayıt yazmaz ve limit tüketmez.',
  input: z.object({ ...companyInput, fileId: idOrNull, ...saleFields }),
  output: z.object({
    calculation: ddDestekSchema,
    documents: z.array(ddBelgeSchema),
    documentNote: z.string(),
  }),
  ...READ,
});

/**
 * One input serves both opening and correcting. id, version and reason are each optional, and this
 * schema does not check that they come together. Each of the four figures carries its own source
 * and source note, so one can be typed by hand while another comes from elsewhere. Operating
 * profit alone uses signedMinor, because a loss must fit too. The default denominator label
 * replaces only a missing key; an empty label fails the minimum length.
 */
export const dovizDosyaKaydet = defineProcedure({
  name: 'dovizDonusum.dosyaKaydet',
  description: 'Hazırlık dosyası açar ya da Ek-C bilgilerini gerekçesiyle düzeltir.',
  input: z.object({
    ...companyInput,
    ...correction,
    label: z.string().trim().min(3, 'Dosya adı en az 3 karakter olmalıdır.').max(160),
    formDate: requiredDate('Ek-C düzenleme tarihini seçin.'),
    denominatorMinor: nullableMinor,
    denominatorLabel: z.string().trim().min(1).max(120).default('Aktif toplamı'),
    denominatorSource: sourceInput,
    denominatorSourceNote: longNote,
    netSalesMinor: nullableMinor,
    netSalesSource: sourceInput,
    netSalesSourceNote: longNote,
    operatingProfitMinor: orNone(signedMinor),
    operatingProfitSource: sourceInput,
    operatingProfitSourceNote: longNote,
    laborCostMinor: nullableMinor,
    laborCostSource: sourceInput,
    laborCostSourceNote: longNote,
    noItemsConfirmed: z.boolean().default(false),
    note: noteInput,
  }),
  output: ddDosyaSchema,
  ...WRITE,
});

/**
 * kind is plain text here, unlike the kind of a sale, so this schema accepts any string and does
 * not hold the list of item kinds. fileId names the parent file, and the optional id names the
 * item being corrected.
 */
export const dovizKalemKaydet = defineProcedure({
  name: 'dovizDonusum.kalemKaydet',
  description: 'Dosyaya Ek-C kalemi ekler ya da kalemi gerekçesiyle düzeltir.',
  input: z.object({
    ...fileInput,
    ...correction,
    kind: z.string(),
    description: z.string().trim().min(2, 'Kalem açıklaması en az 2 karakter olmalıdır.').max(200),
    currency: currencySchema,
    amountMinor: minorSchema,
    ...rateFields,
    valuationDate: optionalDate,
    source: sourceInput,
    sourceNote: longNote,
    note: noteInput,
  }),
  output: ddKalemSchema,
  ...WRITE,
});

/**
 * Only the two states that consume no limit can be sent; a sale becomes realised, cancelled or
 * refunded through dovizIslemDurum. Without a state the sale is saved as a preparation, so a
 * simulation has to be named as such.
 */
export const dovizIslemKaydet = defineProcedure({
  name: 'dovizDonusum.islemKaydet',
  description:
    'Döviz satışını başvuru hazırlığı ya da simülasyon olarak kaydeder veya düzeltir. Limit tüketmez; gerçekleşmiş satış düzeltilmez.',
  input: z.object({
    ...fileInput,
    ...correction,
    ...saleFields,
    state: z.enum(['hazirlik', 'simulasyon']).default('hazirlik'),
    reference: optionalText(120),
    note: noteInput,
  }),
  output: ddIslemSchema,
  ...WRITE,
});

/**
 * Version and reason are required because this call works on an existing sale and never adds one.
 * No amounts are sent: what gets frozen comes from the stored sale, so corrections must be saved
 * before the sale is marked as realised. confirmWithoutLimit stays false unless the user's consent
 * is sent explicitly.
 */
export const dovizIslemDurum = defineProcedure({
  name: 'dovizDonusum.islemDurum',
  description:
    'Satışı gerçekleşti, iptal, iade ya da reddedildi olarak işaretler veya hazırlığa döndürür. Gerçekleşme hesabı dondurur ve limiti tüketir.',
  input: z.object({
    ...companyInput,
    id: idSchema,
    version: versionSchema,
    target: z.enum(DD_HEDEF_DURUMLAR),
    reason: reasonSchema,
    reference: optionalText(120),
    /** The user knows that the sale may not fit a limit that no bank has confirmed. */
    confirmWithoutLimit: z.boolean().default(false),
  }),
  output: ddIslemSchema,
  ...WRITE,
});

/**
 * A document has no id in the input; the sale and belge together name it. version and reason are
 * optional, so a first save can go without them.
 */
export const dovizBelgeKaydet = defineProcedure({
  name: 'dovizDonusum.belgeKaydet',
  description: 'Satışın bir belgesinin taslağını ya da imzalı hâlini kaydeder.',
  input: z.object({
    ...transactionInput,
    belge: z.string(),
    state: z.enum(['taslak_hazir', 'kayitli']),
    reference: optionalText(300),
    version: versionSchema.optional(),
    reason: reasonSchema.optional(),
  }),
  output: ddBelgeSchema,
  ...WRITE,
});

/**
 * The input carries neither a path nor content, since the file is picked while the call runs.
 * Closing that choice is a normal result, not an error: callers must check status, because
 * document exists only under "ok".
 */
export const dovizBelgeYukle = defineProcedure({
  name: 'dovizDonusum.belgeYukle',
  description: 'İmzalı ya da onaylı belgenin dosyasını seçtirir, saklar ve belgeyi kayıtlı sayar.',
  input: z.object({ ...transactionInput, belge: z.string(), reference: optionalText(300) }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({ status: z.literal('ok'), document: ddBelgeSchema }),
  ]),
  ...WRITE,
});

/**
 * permission comes after the spread on purpose: it replaces "edit" with "export" while audit and
 * the period exemption from WRITE stay. Moved above the spread, it would be overwritten. fileName
 * can be null, as when the user cancels.
 */
export const dovizBelgeIndir = defineProcedure({
  name: 'dovizDonusum.belgeIndir',
  description: 'Yüklenmiş belge dosyasını kullanıcının seçtiği yere kaydeder.',
  input: z.object({ ...transactionInput, belge: z.string() }),
  output: z.object({ status: z.enum(['ok', 'iptal']), fileName: nullableText }),
  ...WRITE,
  permission: 'export',
});

/**
 * The amount has no sign, so entryKind alone tells a confirmed limit from a use outside the
 * program. Zero is valid, which lets a bank's confirmation of no limit be recorded. A missing
 * source counts as "banka", even when bankId is null.
 */
export const dovizLimitKaydet = defineProcedure({
  name: 'dovizDonusum.limitKaydet',
  description: 'Bankanın teyit ettiği limiti ya da program dışındaki kullanımı kaydeder veya düzeltir.',
  input: z.object({
    ...fileInput,
    ...correction,
    limitType: z.enum(DD_LIMIT_TURLERI, 'Limit türünü seçin.'),
    entryKind: z.enum(DD_LIMIT_KAYIT_TURLERI, 'Kayıt türünü seçin.'),
    amountMinor: amountInput,
    entryDate: requiredDate('Tarihi seçin.'),
    source: z.enum(DD_LIMIT_KAYNAKLARI).default('banka'),
    bankId: idOrNull,
    reference: optionalText(160),
    note: noteInput,
  }),
  output: ddLimitKaydiSchema,
  ...WRITE,
});

/**
 * Here transactionId is the sale and the optional id is the payment being corrected. A repayment
 * of 500 is sent as 500 with its own kind, never as -500. That the sale has been realised cannot
 * be seen from this input, so the schema does not check it.
 */
export const dovizOdemeKaydet = defineProcedure({
  name: 'dovizDonusum.odemeKaydet',
  description:
    'Gerçekleşmiş bir satışın beklenen, ödenen ya da geri ödenen desteğini kaydeder. Program ödeme yapmaz.',
  input: z.object({
    ...transactionInput,
    ...correction,
    kind: z.enum(DD_ODEME_TURLERI, 'Ödeme türünü seçin.'),
    amountMinor: amountInput,
    paymentDate: requiredDate('Ödeme tarihini seçin.'),
    beneficiary: nameInput,
    reference: optionalText(160),
    note: noteInput,
  }),
  output: ddOdemeSchema,
  ...WRITE,
});

/**
 * The record kinds that dovizArsivle accepts. Documents and snapshots are not among them, so they
 * cannot be archived through that call.
 */
export const DD_ARSIV_TABLOLARI = ['dosya', 'kalem', 'islem', 'limit', 'odeme'] as const;

/**
 * Works in both directions: "arsiv" puts a record away and "aktif" brings it back. The id has
 * meaning only together with table. The answer holds no new version, so a caller who goes on to
 * edit the record has to read it again.
 */
export const dovizArsivle = defineProcedure({
  name: 'dovizDonusum.arsivle',
  description:
    'Dosyayı, kalemi, satışı, limit kaydını ya da ödemeyi arşive alır veya yeniden etkinleştirir. Gerçekleşmiş satış arşive alınmaz.',
  input: z.object({
    ...companyInput,
    table: z.enum(DD_ARSIV_TABLOLARI),
    id: idSchema,
    version: versionSchema,
    reason: reasonSchema,
    status: z.enum(['aktif', 'arsiv']),
  }),
  output: z.object({ ok: z.literal(true) }),
  ...WRITE,
});

/**
 * Tasks already there are counted apart from new ones, so a repeated run can report what it found
 * instead of looking like a failure.
 */
export const dovizGorevOlustur = defineProcedure({
  name: 'dovizDonusum.gorevOlustur',
  description: 'Dosyanın eksik belgelerini ve beklenen destek ödemelerini göreve dönüştürür.',
  input: z.object(fileInput),
  output: z.object({ created: z.int(), existing: z.int(), withoutLegalDueDate: z.int() }),
  ...WRITE,
});

/**
 * Describes a snapshot without its content: the frozen figures are not returned, only a hash, the
 * calculation version and the dates. createdAt and asOf are separate fields and should not be used
 * for one another.
 */
export const ddAnlikSchema = z.object({
  id: z.string(),
  revision: z.int(),
  createdAt: z.string(),
  createdByName: nullableText,
  reason: z.string(),
  state: nullableText,
  calculationVersion: z.string(),
  resultHash: z.string(),
  asOf: z.string(),
});
export type DdAnlik = z.output<typeof ddAnlikSchema>;

/**
 * Takes no id or version, because freezing adds a snapshot and does not correct an earlier one.
 * The reason is required.
 */
export const dovizDondur = defineProcedure({
  name: 'dovizDonusum.dondur',
  description:
    'Dosyanın bugünkü durumunu, kullandığı parametrelerle birlikte değişmez bir anlık görüntü olarak saklar.',
  input: z.object({ ...fileInput, reason: reasonSchema }),
  output: ddAnlikSchema,
  ...WRITE,
});

/**
 * The first element is the latest snapshot, so callers can take it without sorting.
 */
export const dovizAnliklar = defineProcedure({
  name: 'dovizDonusum.anliklar',
  description: 'Dosyanın anlık görüntülerini yeniden eskiye verir.',
  input: z.object(fileInput),
  output: z.array(ddAnlikSchema),
  ...READ,
});

/**
 * as const keeps each contract's own type instead of merging them into one array type. A new
 * procedure must be added here too; exporting it alone does not put it in the list.
 */
export const dovizContracts = [
  dovizDurum,
  dovizSimule,
  dovizDosyaKaydet,
  dovizKalemKaydet,
  dovizIslemKaydet,
  dovizIslemDurum,
  dovizBelgeKaydet,
  dovizBelgeYukle,
  dovizBelgeIndir,
  dovizLimitKaydet,
  dovizOdemeKaydet,
  dovizArsivle,
  dovizGorevOlustur,
  dovizDondur,
  dovizAnliklar,
] as const;
