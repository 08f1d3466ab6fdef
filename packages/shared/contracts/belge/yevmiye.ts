/*
 * Declares the read-only procedures on a period's stored journal: a summary with its consistency
 * and cash analysis, totals by main account, and filtered pages of lines. They share the company
 * and period pair as input and one permission and module. The same pair of debit and credit sums
 * is spread into the record, the accounts, the lines and the page totals, so amounts have one form
 * throughout.
 */
import { z } from 'zod';
import { JOURNAL_LINE_CLASSES } from '../../belge/yevmiye/line-class.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema, nullableText } from '../fields.ts';
import { cashSchema, consistencySchema } from './yevmiye-denetim.ts';

/**
 * A bare shape rather than a schema, so that `yevmiyeSatirlar` can spread it among its paging and
 * filter fields.
 */
const ofPeriod = { companyId: idSchema, periodId: idSchema };
const reading = { permission: 'read', module: 'analiz' } as const;
const sums = { borcMinor: signedMinor, alacakMinor: signedMinor };

const journalRecordSchema = z.object({
  id: z.string(),
  kaynakAdi: nullableText,
  aktarildi: z.string(),
  satir: z.int(),
  /** The lines that enter the trial balance; the sums are theirs. */
  mizanSatiri: z.int(),
  fis: z.int(),
  acilisSatiri: z.int(),
  kapanisSatiri: z.int(),
  ...sums,
  ilkTarih: nullableText,
  sonTarih: nullableText,
  sha256: z.string(),
});
export type JournalRecord = z.output<typeof journalRecordSchema>;

/**
 * The schema doesn't tie `durum` to the three nullable parts, so a caller has to check each of
 * them for null.
 */
export const yevmiyeOzet = defineProcedure({
  name: 'yevmiye.ozet',
  description:
    'Dönemin saklı yevmiyesini, mizanla tutarlılığını ve kasa analizini verir. Yevmiye saklı değilse bunu söyler. Hiçbir kaydı değiştirmez.',
  input: z.object(ofPeriod),
  output: z.object({
    durum: z.enum(['var', 'yok']),
    mesaj: z.string(),
    kayit: journalRecordSchema.nullable(),
    tutarlilik: consistencySchema.nullable(),
    kasa: cashSchema.nullable(),
  }),
  ...reading,
});

export const yevmiyeHesaplar = defineProcedure({
  name: 'yevmiye.hesaplar',
  description:
    'Saklı yevmiyenin mizana giren satırlarını ana hesaplara göre toplar. Hiçbir kaydı değiştirmez.',
  input: z.object(ofPeriod),
  output: z.object({
    hesaplar: z.array(z.object({ kod: z.string(), ad: nullableText, satir: z.int(), ...sums })),
  }),
  ...reading,
});

/**
 * Because `bakiyeMinor` runs over the whole filtered set, the first line of page 2 at 50 a page
 * already includes the 50 lines before it. Another filter gives the same line another balance.
 */
const journalLineSchema = z.object({
  id: z.int(),
  sira: z.int(),
  tarih: z.string(),
  fisNo: nullableText,
  fisTuru: nullableText,
  sinif: z.enum(JOURNAL_LINE_CLASSES),
  hesap: z.string(),
  hesapAdi: nullableText,
  ...sums,
  /** Debit less credit of all lines that match, up to this one. */
  bakiyeMinor: signedMinor,
  aciklama: nullableText,
  belgeNo: nullableText,
  mizandaMi: z.boolean(),
});
export type JournalLine = z.output<typeof journalLineSchema>;

/**
 * Trimming comes before the length check, so outer blanks don't count towards the 100. A text of
 * blanks alone passes as an empty string, which is not the same as an absent filter.
 */
const filterText = z.string().trim().max(100, 'En fazla 100 karakter yazılabilir.').optional();

/**
 * Pages count from 1. The limits keep the furthest offset at 999,999 × 500 = 499,999,500, which
 * fits in 32 bits. `toplam` gives the number of pages: 1,234 matching lines at 500 a page need 3.
 */
export const yevmiyeSatirlar = defineProcedure({
  name: 'yevmiye.satirlar',
  description:
    'Saklı yevmiyenin satırlarını süzer ve sayfa sayfa, yürüyen bakiyeleriyle verir. Hiçbir kaydı değiştirmez.',
  input: z.object({
    ...ofPeriod,
    sayfa: z.int().min(1).max(1_000_000),
    boyut: z.int().min(1).max(500),
    /** With its sub-accounts. */
    hesap: filterText,
    tarihBas: isoDateSchema.optional(),
    tarihSon: isoDateSchema.optional(),
    fisNo: filterText,
    ara: filterText,
    sadeceMizan: z.boolean().default(false),
  }),
  output: z.object({
    /** Of all lines that match, as are the sums. */
    toplam: z.int(),
    sayfa: z.int(),
    boyut: z.int(),
    ...sums,
    satirlar: z.array(journalLineSchema),
  }),
  ...reading,
});

export const yevmiyeContracts = [yevmiyeOzet, yevmiyeHesaplar, yevmiyeSatirlar] as const;
