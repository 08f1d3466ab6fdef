/*
 * Declares the comparison of a period's ledgers and the mapping of bank accounts to ledger codes
 * under 102. The list gives the period's cards together with the accounts and codes to map, a run
 * calculates again and returns fresh cards, and the stored lines of one comparison are fetched
 * separately. Cards and results are built from the same field groups, so their labels and counts
 * keep the same names.
 */
import { z } from 'zod';
import { KARSILASTIRMA_SATIR_DURUMLARI, KARSILASTIRMA_TURLERI } from '../../karsilastirma/kinds.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, versionSchema } from '../fields.ts';

const tur = z.enum(KARSILASTIRMA_TURLERI);
const ofPeriod = z.object({ companyId: idSchema, periodId: idSchema });
/**
 * A plain object of fields rather than a schema, so that it can be spread into both the result and
 * the card.
 */
const head = {
  tur,
  neden: nullableText,
  solEtiket: z.string(),
  sagEtiket: z.string(),
  kaynakEtiketi: nullableText,
};
/**
 * Sits at the top level of a card but inside ozet in a result, so a reader of both must look in
 * different places.
 */
const counts = {
  satirSayisi: z.int(),
  farkSayisi: z.int(),
  farkliGrupSayisi: z.int(),
  karsilastirilamayanSayisi: z.int(),
};

/**
 * A result is either 'hesaplandi' or 'eksik'; the state 'hesaplanmadi' exists on cards alone,
 * because a card can be shown before its comparison has run. For the same reason the largest and
 * total differences are nullable on a card and required in the summary here.
 */
export const karsilastirmaSonucSchema = z.object({
  ...head,
  durum: z.enum(['hesaplandi', 'eksik']),
  satirlar: z.array(
    z.object({
      anahtar: z.string(),
      etiket: z.string(),
      grup: nullableText,
      sol: figure,
      sag: figure,
      fark: figure,
      durum: z.enum(KARSILASTIRMA_SATIR_DURUMLARI),
      neden: z.string(),
    }),
  ),
  gizlenenSatir: z.int(),
  ozet: z.object({ ...counts, uyumluSayisi: z.int(), enBuyukFark: figure, toplamMutlakFark: figure }),
  notlar: z.array(z.string()),
});
export type KarsilastirmaSonucDto = z.output<typeof karsilastirmaSonucSchema>;

const cardSchema = z.object({
  ...head,
  ...counts,
  ad: z.string(),
  aciklama: z.string(),
  durum: z.enum(['hesaplanmadi', 'hesaplandi', 'eksik']),
  enBuyukFark: figure.nullable(),
  toplamFark: figure.nullable(),
  sonHesaplama: nullableText,
});
export type KarsilastirmaKarti = z.output<typeof cardSchema>;

/**
 * The id and version given here are what the mapping call must send, and that call returns this
 * shape again.
 */
const accountSchema = z.object({
  id: z.string(),
  version: z.int(),
  label: z.string(),
  ibanLast4: nullableText,
  currency: z.string(),
  ledgerCode: nullableText,
});

export const karsilastirmaListe = defineProcedure({
  name: 'karsilastirma.liste',
  description: 'Dönemin defter karşılaştırmalarını ve banka hesaplarının 102 eşlemelerini verir.',
  input: ofPeriod,
  output: z.object({
    donemEtiketi: z.string(),
    kartlar: z.array(cardSchema),
    bankaHesaplari: z.array(accountSchema),
    muavin102Kodlari: z.array(z.object({ kod: z.string(), ad: nullableText })),
  }),
  permission: 'read',
  module: 'analiz',
});

/**
 * Both parts of the answer may be null, so a reader must handle a comparison that has no stored
 * result.
 */
export const karsilastirmaSonuc = defineProcedure({
  name: 'karsilastirma.sonuc',
  description: 'Bir karşılaştırmanın saklanan satırlarını verir.',
  input: ofPeriod.extend({ tur }),
  output: z.object({ sonuc: karsilastirmaSonucSchema.nullable(), sonHesaplama: nullableText }),
  permission: 'read',
  module: 'analiz',
});

const WRITE = {
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Defterleri yalnız karşılaştırır; muhasebe tutarını değiştirmez.',
} as const;

/**
 * With tur given, the run is aimed at one comparison; it may also be left out. The answer holds a
 * list of cards in either case.
 */
export const karsilastirmaCalistir = defineProcedure({
  ...WRITE,
  name: 'karsilastirma.calistir',
  description: 'Karşılaştırmaları yeniden hesaplar ve bulgularını yazar.',
  input: ofPeriod.extend({ tur: tur.optional() }),
  output: z.object({ kartlar: z.array(cardSchema), mesaj: z.string() }),
});

/**
 * A missing code passes: the optional chain gives undefined, which ?? turns into true. "102.01"
 * passes as well, while "120.01" gives false, which ?? leaves alone, and is refused with the
 * message.
 */
export const karsilastirmaBankaEsle = defineProcedure({
  ...WRITE,
  name: 'karsilastirma.bankaEsle',
  description: 'Banka hesabını muhasebedeki 102 alt hesabıyla eşler.',
  input: z.object({
    companyId: idSchema,
    bankAccountId: idSchema,
    version: versionSchema,
    /** Where a new chart of accounts has changed the code since, the books of this period's time get it. */
    periodId: idSchema.optional(),
    ledgerKodu: optionalText(60).refine(
      (code) => code?.startsWith('102') ?? true,
      '102 ile başlayan bir alt hesap seçin.',
    ),
  }),
  output: accountSchema,
});

export const karsilastirmaContracts = [
  karsilastirmaListe,
  karsilastirmaSonuc,
  karsilastirmaCalistir,
  karsilastirmaBankaEsle,
] as const;
