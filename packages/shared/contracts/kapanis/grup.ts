/*
 * Declares the procedures for a group's own records: balances between its companies, management
 * balance sheets and monthly income plans. A save returns the stored record with its `version`,
 * and a later correction or status change sends `id` and `version` back. `eslestir` and
 * `konsolide` take a list of companies instead and answer with computed figures, sharing the
 * `unmatched` and `sheetDates` shapes. Amounts to be saved are integers in the `Minor` fields,
 * while computed values go out as `figure`.
 */
import { z } from 'zod';
import { LAYOUT_CODES, SECTION_KEYS } from '../../kapanis/grup/layouts.ts';
import { COST_MODES } from '../../kapanis/grup/names.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { nullableMinor, optionalRate, positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalText,
  orNone,
  requiredDate,
  yilSchema,
} from '../fields.ts';
import {
  chosenCompany,
  GROUP_READ,
  GROUP_WRITE,
  groupCompanies,
  savedRecord,
  statusChange,
} from './konsolidasyon.ts';

/**
 * Archived records stay out unless asked for, since a missing `includeArchived` becomes false.
 */
const listed = z.object({ companyId: idSchema.optional(), includeArchived: z.boolean().default(false) });
const ofGroup = z.object({ companyIds: groupCompanies });
const stored = z.object({ id: z.string(), version: z.int(), note: nullableText, updatedAt: z.string() });
const nullableInt = z.int().nullable();
const texts = z.array(z.string());

/**
 * An entry can be closed as well as archived; `sheetStatus` has no 'kapali', so the two lists
 * aren't interchangeable.
 */
const entryStatus = z.enum(['aktif', 'kapali', 'arsiv']);
const entrySchema = stored.extend({
  creditorCompanyId: z.string(),
  debtorCompanyId: z.string(),
  entryDate: z.string(),
  currency: z.string(),
  amountMinor: z.int(),
  reference: nullableText,
  inBothSheets: z.boolean(),
  bookValueMinor: nullableInt,
  status: entryStatus,
  createdAt: z.string(),
});
export type IntercompanyDto = z.output<typeof entrySchema>;

const unmatched = z.array(z.object({ entryId: z.string(), reason: z.string(), message: z.string() }));
const sheetDates = z.array(z.object({ companyId: z.string(), name: z.string(), sheetDate: nullableText }));

export const sirketlerArasiListe = defineProcedure({
  ...GROUP_READ,
  name: 'sirketlerArasi.liste',
  description: 'Şirketler arası hesap kayıtlarını verir; kullanıcının iki tarafını da gördüklerini.',
  input: listed,
  output: z.array(entrySchema),
});

/**
 * The amount must be above zero, so the direction of a balance lies in which company is creditor
 * and which is debtor, not in a sign. Swapping the two ids reverses the entry.
 */
export const sirketlerArasiKaydet = defineProcedure({
  ...GROUP_WRITE,
  name: 'sirketlerArasi.kaydet',
  description: 'İki grup şirketi arasındaki bir bakiyeyi kaydeder.',
  input: savedRecord.extend({
    creditorCompanyId: chosenCompany,
    debtorCompanyId: chosenCompany,
    entryDate: requiredDate('Tarihi yazın.'),
    currency: currencySchema,
    amountMinor: positiveMinor('Tutar sıfırdan büyük olmalıdır.'),
    reference: optionalText(200),
    inBothSheets: z.boolean().default(false),
    bookValueMinor: nullableMinor,
    note: optionalText(1000),
  }),
  output: entrySchema,
});

export const sirketlerArasiDurum = defineProcedure({
  ...GROUP_WRITE,
  name: 'sirketlerArasi.durum',
  description: 'Şirketler arası hesap kaydını kapatır, arşive alır ya da yeniden açar.',
  input: statusChange.extend({ status: entryStatus }),
  output: entrySchema,
});

/**
 * `matched` gives a book value for an entry and `unmatched` a reason. Both name entries by id
 * alone, so a caller needs the records from `sirketlerArasi.liste` to show their companies and
 * amounts.
 */
export const sirketlerArasiEslestir = defineProcedure({
  ...GROUP_READ,
  name: 'sirketlerArasi.eslestir',
  description: 'Seçilen şirketler arasındaki kayıtlardan hangilerinin mahsup edilebileceğini söyler.',
  input: ofGroup,
  output: z.object({
    matched: z.array(z.object({ entryId: z.string(), bookValue: figure })),
    unmatched,
    elimination: figure,
    sheetDates,
  }),
});

/**
 * The two counts tell a complete sum from a partial one: with `entered` 3 and `expected` 5, two
 * items are still to be entered.
 */
const section = z.object({ figure, entered: z.int(), expected: z.int() });
/**
 * Puts one value schema under the three section keys. `bySection(section)` gives the totals of a
 * sheet; the consolidated view passes `{ total, perCompany }` and gets the same keys with a wider
 * value.
 */
const bySection = <Value extends z.ZodType>(value: Value) =>
  z.object({ currentAssets: value, shortLiabilities: value, longLiabilities: value });
/**
 * Used in the saved and in the returned items, so these two fields can be sent back as they were
 * read. `term` may be null but not missing: an item without the key fails.
 */
const place = { side: z.enum(['aktif', 'pasif']), term: z.enum(['kisa', 'uzun']).nullable() };
const sheetStatus = z.enum(['aktif', 'arsiv']);
/**
 * `layoutCode` is any string here, while a save takes it from `LAYOUT_CODES`. A sheet stored under
 * a code that later leaves that list still passes this schema.
 */
const sheetSchema = stored.extend({
  companyId: z.string(),
  sheetDate: z.string(),
  layoutCode: z.string(),
  layoutName: z.string(),
  status: sheetStatus,
  totals: bySection(section),
});
export type SheetSummary = z.output<typeof sheetSchema>;
/**
 * Gives an item's amount twice: as a figure in `amount`, and in `amountMinor` as the integer that
 * a save takes.
 */
const sheetDetailSchema = sheetSchema.extend({
  items: z.array(
    z.object({
      code: z.string(),
      label: z.string(),
      ...place,
      amount: figure,
      amountMinor: nullableInt,
      entered: z.boolean(),
    }),
  ),
  issues: texts,
});
export type SheetDetail = z.output<typeof sheetDetailSchema>;

export const yonetimBilancosuListe = defineProcedure({
  ...GROUP_READ,
  name: 'yonetimBilancosu.liste',
  description: 'Yönetim bilançolarını toplamlarıyla verir.',
  input: listed,
  output: z.array(sheetSchema),
});

export const yonetimBilancosuGetir = defineProcedure({
  ...GROUP_READ,
  name: 'yonetimBilancosu.getir',
  description: 'Bir yönetim bilançosunu kalemleriyle verir.',
  input: z.object({ id: idSchema }),
  output: sheetDetailSchema,
});

/**
 * Takes the sheet whole, with 1 to 100 items, so changing one item means sending the others as
 * well. Labels are trimmed before their length is checked, and one made of spaces fails as empty.
 * An item may come without an amount.
 */
export const yonetimBilancosuKaydet = defineProcedure({
  ...GROUP_WRITE,
  name: 'yonetimBilancosu.kaydet',
  description: 'Yönetim bilançosunu bütün kalemleriyle kaydeder.',
  input: savedRecord.extend({
    companyId: chosenCompany,
    sheetDate: requiredDate('Bilanço tarihini yazın.'),
    layoutCode: z.enum(LAYOUT_CODES),
    items: z
      .array(
        z.object({
          code: z.string().min(1).max(40),
          label: z.string().trim().min(1, 'Her kalemin adını yazın.').max(120),
          ...place,
          amountMinor: nullableMinor,
        }),
      )
      .min(1, 'En az bir kalem ekleyin.')
      .max(100),
  }),
  output: sheetDetailSchema,
});

export const yonetimBilancosuDurum = defineProcedure({
  ...GROUP_WRITE,
  name: 'yonetimBilancosu.durum',
  description: 'Yönetim bilançosunu arşive alır ya da yeniden etkinleştirir.',
  input: statusChange.extend({ status: sheetStatus }),
  output: sheetSchema,
});

/**
 * Companies and figures are joined by position: with A, B and C in `companies`, `values[1]` and
 * `perCompany[1]` belong to B. Sorting or filtering `companies` alone would put figures under the
 * wrong name.
 */
export const yonetimBilancosuKonsolide = defineProcedure({
  ...GROUP_READ,
  name: 'yonetimBilancosu.konsolide',
  description:
    'Seçilen şirketlerin son yönetim bilançolarını birleştirir ve aralarındaki hesapları mahsup eder.',
  input: ofGroup,
  // Values and sections follow the order of the companies; a value is none where the item isn't the company's.
  output: z.object({
    companies: sheetDates,
    rows: z.array(
      z.object({
        key: z.string(),
        section: z.enum(SECTION_KEYS),
        label: z.string(),
        values: z.array(figure.nullable()),
        total: section,
      }),
    ),
    totals: bySection(z.object({ total: section, perCompany: z.array(section) })),
    warnings: texts,
    intercompany: z.object({
      elimination: figure,
      eligible: z.boolean(),
      netCurrentAssets: figure,
      netShortLiabilities: figure,
      matchedCount: z.int(),
      unmatched,
    }),
  }),
});
export type ManagementConsolidated = z.output<typeof yonetimBilancosuKonsolide.output>;

const mode = z.enum(COST_MODES);
/**
 * Mode, percentage and amount are separate nullable fields, once for `cost` and once for
 * `dibCost`, so a plan can have one set and not the other. Percentages are text, amounts integers.
 */
const planSchema = stored.extend({
  companyId: z.string(),
  year: z.int(),
  month: z.int(),
  revenueMinor: nullableInt,
  costMode: mode.nullable(),
  costPct: nullableText,
  costMinor: nullableInt,
  dibCostMode: mode.nullable(),
  dibCostPct: nullableText,
  dibCostMinor: nullableInt,
});
const planTotals = { income: figure, profit: figure, dibProfit: figure, net: figure };

/**
 * `months[].month` is a string and `plans[].month` a number, so the two can't be compared as they
 * stand. `cost`, `dibCost` and `payment` are given by month and have no counterpart in `totals`.
 */
export const gelirPlaniGetir = defineProcedure({
  ...GROUP_READ,
  name: 'gelirPlani.getir',
  description: 'Bir yılın gelir-gider planını aylık kârı ve banka ödeme yüküyle verir.',
  input: z.object({ companyId: idSchema, year: yilSchema }),
  output: z.object({
    year: z.int(),
    months: z.array(
      z.object({ month: z.string(), ...planTotals, cost: figure, dibCost: figure, payment: figure }),
    ),
    totals: z.object(planTotals),
    warnings: texts,
    plans: z.array(planSchema),
    paymentNote: z.string(),
  }),
});
export type IncomePlanView = z.output<typeof gelirPlaniGetir.output>;

/**
 * Stores a single month, so planning a full year takes twelve saves.
 */
export const gelirPlaniKaydet = defineProcedure({
  ...GROUP_WRITE,
  name: 'gelirPlani.kaydet',
  description: 'Bir ayın planlanan cirosunu ve maliyetini kaydeder.',
  input: savedRecord.extend({
    companyId: idSchema,
    year: yilSchema,
    month: z.int().min(1).max(12),
    revenueMinor: nullableMinor,
    costMode: orNone(mode),
    costPct: optionalRate,
    costMinor: nullableMinor,
    dibCostMode: orNone(mode),
    dibCostPct: optionalRate,
    dibCostMinor: nullableMinor,
    note: optionalText(1000),
  }),
  output: planSchema,
});

export const grupContracts = [
  sirketlerArasiListe,
  sirketlerArasiKaydet,
  sirketlerArasiDurum,
  sirketlerArasiEslestir,
  yonetimBilancosuListe,
  yonetimBilancosuGetir,
  yonetimBilancosuKaydet,
  yonetimBilancosuDurum,
  yonetimBilancosuKonsolide,
  gelirPlaniGetir,
  gelirPlaniKaydet,
] as const;
