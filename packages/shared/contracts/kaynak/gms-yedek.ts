/*
 * Declares the two steps of bringing data in from a GMS.NET backup. The first lists the firms and
 * years that the backup holds, with the registered company each one matches; the second transfers
 * the firm-years chosen from that list. Both carry the token of the picked backup and a job id,
 * and both need the import permission. The `key` of a listed firm comes back as `firmaKey` in the
 * selection and again in the result, which ties the steps together.
 */
import { z } from 'zod';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, yilSchema } from '../fields.ts';
import { dataSourceSchema } from './kaynak.ts';
import { backupTokenSchema } from './yedek.ts';

const picked = z.object({ token: backupTokenSchema, jobId: jobIdSchema });
/**
 * Spread into both operations, so that listing a backup needs the same permission and leaves the
 * same audit trail as transferring it. The `as const` keeps the values literal types instead of
 * plain strings.
 */
const IMPORTS = { permission: 'import', module: 'analiz', audit: true } as const;

/**
 * Much of a firm is nullable, since a backup may leave it out. A null `kayitliSirket` means that
 * no registered company was matched, and a null `engel` that nothing stands in the way of a
 * transfer.
 */
const firmViewSchema = z.object({
  key: z.string(),
  ad: nullableText,
  unvan: nullableText,
  kimlikNo: nullableText,
  kimlikTuru: z.enum(['VKN', 'TCKN']).nullable(),
  vergiDairesi: nullableText,
  firmaKodu: nullableText,
  kayitliSirket: z.object({ companyId: z.string(), ad: z.string(), arsiv: z.boolean() }).nullable(),
  /** Why it can't be transferred. */
  engel: nullableText,
  yillar: z.array(
    z.object({
      yil: z.int(),
      baslangic: nullableText,
      bitis: nullableText,
      fisSayisi: z.int(),
      satirSayisi: z.int(),
      ilkTarih: nullableText,
      sonTarih: nullableText,
      okunabilir: z.boolean(),
      aktarildi: z.boolean(),
    }),
  ),
});
export type GmsFirmView = z.output<typeof firmViewSchema>;

export const gmsYedekKunye = defineProcedure({
  name: 'gmsYedek.kunye',
  description:
    'Seçilen GMS.NET yedeğindeki firmaları ve yılları, eşleşen şirketleriyle listeler. Okumayı denetim izine yazar; başka kaydı değiştirmez.',
  input: picked,
  output: z.object({
    yedekTarihi: nullableText,
    veritabaniSurumu: nullableText,
    firmalar: z.array(firmViewSchema),
    uyarilar: z.array(z.string()),
    sureMs: z.int(),
  }),
  ...IMPORTS,
  periodExempt: 'Yedeğin listelenmesi muhasebe kaydını değiştirmez.',
});

/**
 * A firm and a year together identify one unit of transfer. The selection and the result both
 * extend this pair, so a result can be matched to its choice without relying on order.
 */
const firmYearSchema = z.object({ firmaKey: z.string().max(200), yil: yilSchema });

/**
 * The outcome is told for each firm-year on its own: one may be 'hata' while its neighbours are
 * 'aktarildi'. `mizanId` and `analiz` are null where there is no trial balance or analysis to
 * point to.
 */
const resultSchema = firmYearSchema.extend({
  unvan: z.string(),
  durum: z.enum(['aktarildi', 'degismedi', 'hata']),
  mesaj: z.string(),
  uyarilar: z.array(z.string()),
  mizanId: nullableText,
  analiz: z.object({ durum: z.string(), mesaj: z.string(), runId: nullableText }).nullable(),
});
export type GmsTransferResult = z.output<typeof resultSchema>;

const transferSchema = z.object({
  sonuclar: z.array(resultSchema),
  sources: z.array(dataSourceSchema),
  /** Their names. */
  olusturulanSirketler: z.array(z.string()),
  olusturulanDonem: z.int(),
});
export type GmsTransfer = z.output<typeof transferSchema>;

/**
 * One call takes 1 to 200 firm-years; 0 or 201 fail before any work begins. Opening a card and
 * taking one out of the archive are separate consents, and both default to false, so a caller that
 * says nothing agrees to neither.
 */
export const gmsYedekAktar = defineProcedure({
  name: 'gmsYedek.aktar',
  description:
    'GMS.NET yedeğinin seçilen firma-yıllarını mizan ve yevmiye olarak aktarır, ardından analizi başlatır. Şirket kartını yalnız onayla açar ya da arşivden çıkarır.',
  input: picked.extend({
    secimler: z
      .array(
        // The book type of a new card; the backup doesn't tell it.
        firmYearSchema.extend({ defterTuru: z.enum(BOOK_TYPE_CODES).nullable().default(null) }),
      )
      .min(1, 'Aktarılacak en az bir firma-yıl seçin.')
      .max(200),
    yeniSirketAc: z.boolean().default(false),
    arsivdenCikar: z.boolean().default(false),
  }),
  output: transferSchema,
  ...IMPORTS,
  periodExempt: 'Aktarım, yükleme gibi taslak mizan üretir; kapanmış ayın kayıtları da okunur.',
});

export const gmsYedekContracts = [gmsYedekKunye, gmsYedekAktar] as const;
