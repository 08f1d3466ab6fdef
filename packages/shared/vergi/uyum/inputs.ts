/*
 * Checks what the forms of two calculators send, the financing restriction and transfer pricing,
 * and holds the labels of the choices they offer. Amounts arrive in minor units under names ending
 * in "Minor"; the calculators read them in lira under the same names without that ending. Each
 * label table serves twice: its keys are the values that a schema accepts, and its texts are what
 * the transfer-pricing report prints.
 */
import { z } from 'zod';
import { minorSchema, nullableMinor, signedMinor, zeroMinor } from '../../contracts/amounts.ts';
import { optionalText, orNone, yilSchema } from '../../contracts/fields.ts';
import { issueAt } from '../../contracts/rules/issue-at.ts';
import { flag, kaynakRunId, kindSchema, nameSchema, rowsOf } from '../hesap/inputs.ts';

export const finansmanInputSchema = z.object({
  yil: yilSchema,
  toplamYabanciKaynakMinor: minorSchema,
  ozKaynakMinor: signedMinor,
  finansmanGideriMinor: minorSchema,
  /** None while nobody has told it from the other exchange losses; zero says that there is none. */
  kurFarkiGideriMinor: nullableMinor,
  yatirimMaliyetineEklenenMinor: zeroMinor,
  kapsamDisiMukellef: flag,
  kaynakRunId,
});
export type FinansmanInput = z.output<typeof finansmanInputSchema>;

/**
 * The keys are what the input carries, so renaming one refuses inputs that still hold the old key.
 * The texts may change freely.
 */
export const ILISKI_TURU_ADLARI = {
  ortak: 'Ortak',
  istirak: 'İştirak veya bağlı ortaklık',
  grup: 'Grup şirketi',
  yakin: 'Ortağın yakını',
  diger: 'Diğer ilişkili kişi',
} as const;

/**
 * Tells how a party got into the list. A party without it counts as entered by hand.
 */
export const ILISKILI_KAYNAK_ADLARI = {
  elle: 'Elle girildi',
  sirketKarti: 'Şirket kartı',
  mizan: 'Mizan',
} as const;

export const TRANSFER_ISLEM_ADLARI = {
  malAlis: 'Mal alışı',
  malSatis: 'Mal satışı',
  hizmetAlis: 'Hizmet alımı',
  hizmetSatis: 'Hizmet satışı',
  kira: 'Kiralama',
  gayrimaddi: 'Gayrimaddi hak',
  borcAlma: 'Ödünç para alma',
  borcVerme: 'Ödünç para verme',
  diger: 'Diğer işlem',
} as const;

/** KVK md. 13/4. */
export const TRANSFER_YONTEMI_ADLARI = {
  karsilastirilabilirFiyat: 'Karşılaştırılabilir fiyat',
  maliyetArti: 'Maliyet artı',
  yenidenSatis: 'Yeniden satış fiyatı',
  netKarMarji: 'İşleme dayalı net kâr marjı',
  karBolusum: 'Kâr bölüşüm',
  diger: 'Mükellefin belirlediği yöntem',
} as const;

/**
 * `yurtDisi` and `serbestBolge` decide whether transactions with this party enter the yearly
 * report. The country is only shown, so a foreign name there doesn't make the party foreign.
 */
const kisiSchema = z.object({
  ad: nameSchema,
  ulke: z.string().trim().max(60).default('Türkiye'),
  vkn: optionalText(30),
  iliskiTuru: kindSchema(ILISKI_TURU_ADLARI),
  yurtDisi: flag,
  serbestBolge: flag,
  kaynak: kindSchema(ILISKILI_KAYNAK_ADLARI).default('elle'),
});

/**
 * One message for a missing, a negative and a too large position, since the user has to do the
 * same thing each time.
 */
const KISI_SECIN = 'İşlemin yapıldığı ilişkili kişiyi seçin.';

/**
 * A transaction may lack its method; the calculator then warns instead of refusing it.
 */
const islemSchema = z.object({
  /** The party's place in the list, from 0. */
  iliskili: z.int(KISI_SECIN).min(0, KISI_SECIN),
  tur: kindSchema(TRANSFER_ISLEM_ADLARI),
  tutarMinor: minorSchema,
  yontem: orNone(kindSchema(TRANSFER_YONTEMI_ADLARI)),
  gerekce: optionalText(300),
});

export const transferFiyatInputSchema = z
  .object({
    yil: yilSchema,
    buyukMukellef: flag,
    serbestBolgede: flag,
    iliskiliKisiler: rowsOf(kisiSchema, 'ilişkili kişi', 100),
    islemler: rowsOf(islemSchema, 'işlem', 500, 0).default([]),
    aktifToplamiMinor: nullableMinor,
    netSatisHasilatiMinor: nullableMinor,
  })
  .superRefine(({ iliskiliKisiler, islemler }, issues) => {
    // Only here are both lists at hand. With two parties, positions 0 and 1 are valid, and 2 is
    // reported on the field of its own transaction.
    for (const [index, { iliskili }] of islemler.entries())
      if (iliskili >= iliskiliKisiler.length) issueAt(issues, ['islemler', index, 'iliskili'], KISI_SECIN);
  });
export type TransferFiyatInput = z.output<typeof transferFiyatInputSchema>;
