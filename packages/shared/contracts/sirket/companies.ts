/*
 * Defines the shape of a company card and the contracts of the procedures that read and change it.
 * Typed or imported values pass companyInputSchema, which trims, turns blanks into null and checks
 * formats; saved cards go out through companySchema. The create and update contracts extend that
 * one input schema, while closing, archiving and restoring share a smaller one. The writes also
 * spread common settings, so module, audit and the period exemption stay the same across them. A
 * changed card is always named by id together with version.
 */
import { z } from 'zod';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import {
  COMPANY_STATUSES,
  COMPANY_TYPE_CODES,
  GROUP_ROLES,
  NEW_COMPANY,
  SECTOR_SCALES,
} from '../../sirket/companies/company-types.ts';
import { NACE_EDITIONS, NACE_SOURCES } from '../../sirket/companies/nace.ts';
import { COMPANY_SOURCE_FIELDS } from '../../sirket/companies/source-fields.ts';
import { bareNumber } from '../../sirket/companies/tax-number.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  optionalDate,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';

/**
 * Two digits, then up to two groups of a dot and one or two digits: 62, 62.0, 62.01 and 62.01.01
 * pass, while 6201 and "62." fail. The longest match has 8 characters, which is the limit the
 * card's naceCode gives to optionalFormat; a longer pattern needs that limit raised too.
 */
const NACE_CODE = /^\d{2}(\.\d{1,2}){0,2}$/;
const NACE_CODE_MESSAGE = 'NACE kodunu 62.01.01 biçiminde yazın.';
/**
 * The form for places where a code must be present; the card itself takes the same pattern through
 * optionalFormat, where null passes. Trimming comes first because the pattern is anchored, so "
 * 62.01 " is accepted as 62.01.
 */
export const naceCodeSchema = z.string().trim().regex(NACE_CODE, NACE_CODE_MESSAGE);

/**
 * Null has to be let through before the pattern is tested, since a field left blank is valid and
 * only a given text can have a wrong format.
 */
const optionalFormat = (most: number, format: RegExp, message: string) =>
  optionalText(most).refine((text) => text === null || format.test(text), message);

/** A number of a register, in whichever groups its digits were typed or pasted. */
const optionalNumber = (format: RegExp, message: string) =>
  optionalText(40)
    .transform((text) => (text && bareNumber(text)) || null)
    .refine((text) => text === null || format.test(text), message);

/**
 * Checks the number of digits and nothing else. The 40 characters that optionalNumber allows count
 * for the text as typed, separators included; the pattern sees what bareNumber makes of it. Where
 * that is an empty string the value becomes null, so it counts as not given instead of failing the
 * pattern.
 */
export const optionalTaxNo = optionalNumber(
  /^\d{10,11}$/,
  'Vergi kimlik numarası 10, T.C. kimlik numarası 11 rakamdan oluşur.',
);

/** The fields of a company card as a user or a source fills them. */
export const companyInputSchema = z.object({
  code: z
    .string()
    .trim()
    .min(1, 'Şirket kodunu yazın.')
    .max(20, 'Şirket kodu en fazla 20 karakter olabilir.'),
  name: z
    .string()
    .trim()
    .min(1, 'Şirket unvanını yazın.')
    .max(200, 'Şirket unvanı en fazla 200 karakter olabilir.'),
  taxNo: optionalTaxNo,
  naceCode: optionalFormat(8, NACE_CODE, NACE_CODE_MESSAGE),
  sectorScale: z
    .enum(SECTOR_SCALES)
    .nullish()
    .transform((scale) => scale ?? null),
  companyType: z.enum(COMPANY_TYPE_CODES, 'Şirket türünü seçin.'),
  groupRole: z.enum(GROUP_ROLES, 'Grup içindeki rolü seçin.'),
  defaultCurrency: currencySchema,
  sortOrder: z.int('Sıra tam sayı olmalıdır.').min(0, 'Sıra sıfırdan küçük olamaz.'),
  brandColor: optionalFormat(7, /^#[0-9a-f]{6}$/i, 'Rengi #1A2B3C biçiminde yazın.'),
  bookType: z.enum(BOOK_TYPE_CODES, 'Defter türünü seçin.').optional(),
  taxOffice: optionalText(100),
  address: optionalText(500),
  district: optionalText(100),
  city: optionalText(100),
  postalCode: optionalText(10),
  phone: optionalText(40),
  email: optionalFormat(200, z.regexes.email, 'E-posta adresini ad@ornek.com biçiminde yazın.'),
  website: optionalText(200),
  contactPerson: optionalText(100),
  tradeRegistryNo: optionalText(40),
  mersisNo: optionalNumber(/^\d{16}$/, 'MERSİS numarası 16 rakamdan oluşur.'),
  note: optionalText(2000),
});

/**
 * The card after parsing, not as sent: a sectorScale that was left out is null here, whereas a
 * bookType left out is still undefined.
 */
export type CompanyInput = z.output<typeof companyInputSchema>;

/**
 * Looser than the input on purpose of reading: codes, numbers and colours are plain strings, so a
 * stored value is not held to the input formats again. bookType is required here though optional
 * on input. The NACE source and confirmation fields exist only on this side, because
 * companyInputSchema does not take them. status and note follow the spread record fields, so they
 * win over a field of the same name there.
 */
export const companySchema = z.object({
  id: z.string(),
  code: z.string(),
  name: z.string(),
  taxNo: z.string().nullable(),
  naceCode: z.string().nullable(),
  naceSource: z.enum(NACE_SOURCES).nullable(),
  naceSourceDetail: z.string().nullable(),
  naceSourceFileId: z.string().nullable(),
  naceClassification: z.enum(NACE_EDITIONS).nullable(),
  naceConfirmedAt: z.string().nullable(),
  naceConfirmedBy: z.string().nullable(),
  sectorScale: z.enum(SECTOR_SCALES).nullable(),
  companyType: z.enum(COMPANY_TYPE_CODES),
  groupRole: z.enum(GROUP_ROLES),
  defaultCurrency: z.string(),
  sortOrder: z.int(),
  brandColor: z.string().nullable(),
  bookType: z.enum(BOOK_TYPE_CODES),
  taxOffice: z.string().nullable(),
  address: z.string().nullable(),
  district: z.string().nullable(),
  city: z.string().nullable(),
  postalCode: z.string().nullable(),
  phone: z.string().nullable(),
  email: z.string().nullable(),
  website: z.string().nullable(),
  contactPerson: z.string().nullable(),
  tradeRegistryNo: z.string().nullable(),
  mersisNo: z.string().nullable(),
  ...recordMetaSchema.shape,
  status: z.enum(COMPANY_STATUSES),
  note: z.string().nullable(),
});
export type Company = z.output<typeof companySchema>;

/** What every write of a company card has in common. */
const cardWrite = {
  output: companySchema,
  module: 'yonetim',
  audit: true,
  periodExempt: 'Şirket kartı bir tanımdır; muhasebe tutarını değiştirmez.',
} as const;
/**
 * For writes whose input id is the company's own. Creating uses cardWrite alone, as there is no id
 * yet. The parameter is typed by hand because no input schema stands here from which it could be
 * inferred.
 */
const cardChange = { ...cardWrite, companyId: ({ id }: { id: string }) => id };

/**
 * An empty input object parses to includeArchived false, so archived companies must be asked for.
 */
export const companiesList = defineProcedure({
  name: 'companies.list',
  description: 'Kullanıcının erişebildiği şirketleri listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.array(companySchema),
  permission: 'read',
});

export const companiesGet = defineProcedure({
  name: 'companies.get',
  description: 'Bir şirketin kartını getirir. Hiçbir kaydı değiştirmez.',
  input: z.object({ id: idSchema }),
  output: companySchema,
  permission: 'read',
  companyId: ({ id }) => id,
});

/**
 * Taken out so that creation can put defaults around the same checks and messages instead of
 * repeating them.
 */
const { companyType, groupRole, defaultCurrency, sortOrder } = companyInputSchema.shape;

/**
 * The defaults fill in only for a missing key: without companyType the one of NEW_COMPANY is used,
 * but a null companyType is still refused. They belong to creation alone; in companyInputSchema
 * they would let an update that forgot a field reset it silently.
 */
export const companiesCreate = defineProcedure({
  name: 'companies.create',
  description: 'Yeni şirket kaydı açar. Aynı kodla ikinci şirket açılamaz.',
  input: companyInputSchema.extend({
    companyType: companyType.default(NEW_COMPANY.companyType),
    groupRole: groupRole.default(NEW_COMPANY.groupRole),
    defaultCurrency: defaultCurrency.default(NEW_COMPANY.defaultCurrency),
    sortOrder: sortOrder.default(NEW_COMPANY.sortOrder),
    /** Where the given NACE code was read; the user has seen and accepted it. */
    naceOnerisi: z
      .object({
        source: z.enum(NACE_SOURCES),
        detail: optionalText(300),
        classification: z
          .enum(NACE_EDITIONS)
          .nullish()
          .transform((edition) => edition ?? null),
      })
      .nullish(),
  }),
  permission: 'create',
  ...cardWrite,
});

/**
 * Expects the whole card, not just the changed fields: a sectorScale left out arrives as null, the
 * same as one that was cleared. bookTypeReason may be missing as far as the schema goes, because
 * whether it is needed depends on the company's periods, which the input does not show.
 */
export const companiesUpdate = defineProcedure({
  name: 'companies.update',
  description:
    'Şirket kartını değiştirir. Dönem kaydı olan şirketin defter türü gerekçe yazılmadan değiştirilemez.',
  input: companyInputSchema.extend({
    id: idSchema,
    version: versionSchema,
    bookTypeReason: reasonSchema.nullish(),
    /** The first day of a new kind of books, and of a new type; none for the beginning of the present fiscal year. */
    bookTypeSince: optionalDate,
    companyTypeSince: optionalDate,
  }),
  permission: 'edit',
  ...cardChange,
});

/**
 * The reason is mandatory here, unlike bookTypeReason of an update. extend returns a new schema,
 * so what setStatus adds does not reach archiving or restoring.
 */
const statusChange = z.object({ id: idSchema, version: versionSchema, reason: reasonSchema });

/**
 * Accepts two statuses only, not the whole of COMPANY_STATUSES; the archive is entered and left
 * through the two procedures below.
 */
export const companiesSetStatus = defineProcedure({
  name: 'companies.setStatus',
  description:
    'Şirketi kapatır ya da yeniden etkinleştirir. Kapalı şirkete kayıt girilmez, kayıtları okunur.',
  input: statusChange.extend({
    status: z.enum(['aktif', 'kapali']),
    /** Of a company that closes: its card is often closed long after it ended. */
    lastDay: optionalDate,
  }),
  permission: 'edit',
  ...cardChange,
});

/**
 * Asks for the 'delete' permission although records are kept; restoring asks for 'edit'.
 */
export const companiesArchive = defineProcedure({
  name: 'companies.archive',
  description: 'Şirketi arşive alır. Kayıtları silinmez; şirket seçicilerde görünmez.',
  input: statusChange,
  permission: 'delete',
  ...cardChange,
});

export const companiesRestore = defineProcedure({
  name: 'companies.restore',
  description: 'Arşivdeki şirketi yeniden etkinleştirir.',
  input: statusChange,
  permission: 'edit',
  ...cardChange,
});

/**
 * Carries the names of fields but no values: those come from the reading that previewId stands
 * for. An empty selection is refused.
 */
export const companiesKaynaktanGuncelle = defineProcedure({
  name: 'companies.kaynaktanGuncelle',
  description:
    'Muhasebe programından az önce okunan firma bilgilerinden seçilenleri şirket kartına yazar. Yalnız farklı ve geçerli değerler yazılır.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    previewId: z.string().min(1).max(100),
    fields: z.array(z.enum(COMPANY_SOURCE_FIELDS)).min(1, 'Güncellenecek en az bir alan seçin.'),
  }),
  permission: 'edit',
  ...cardChange,
});

export const companyContracts = [
  companiesList,
  companiesGet,
  companiesCreate,
  companiesUpdate,
  companiesSetStatus,
  companiesArchive,
  companiesRestore,
  companiesKaynaktanGuncelle,
] as const;
