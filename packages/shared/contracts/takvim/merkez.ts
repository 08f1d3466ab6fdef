/*
 * Describes two reads and one audited edit of the 'uyum' module by their input and output schemas.
 * The status read answers for one company and gives its profile questions, each with the version
 * of its answer. The edit takes one such answer back with its version and returns a version
 * number. The third procedure asks for no company, since it tells what the program covers.
 */
import { z } from 'zod';
import {
  CEVAPLAR,
  GORUNUMLER,
  GRUPLAR,
  KAPSAM_KARARLARI,
  MERKEZ_DURUMLAR,
  MERKEZ_SORUMLULAR,
  MERKEZ_UYGUNLUKLAR,
} from '../../takvim/merkez/vocabulary.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, versionSchema } from '../fields.ts';

/**
 * Whole numbers under free string keys. A key that nobody expects passes, and a missing one raises
 * no error, so a reader must allow for an absent count.
 */
const counts = z.record(z.string(), z.int());
const listed = z.object({ kod: z.string(), grup: z.enum(GRUPLAR), baslik: z.string() });

/**
 * In `profil`, `cevap` and `version` may be null but `deger` may not: a question without an answer
 * still has a value, and `kaynak` tells where it came from.
 */
export const merkezDurum = defineProcedure({
  name: 'merkez.durum',
  description:
    'Bir şirkete hangi yükümlülüklerin uygulandığını ve programda kayıtlarının olup olmadığını verir.',
  input: z.object({ companyId: idSchema }),
  output: z.object({
    erisim: z.object({
      rol: z.string(),
      rolAdi: z.string(),
      varsayilanGorunum: z.enum(GORUNUMLER),
      profilDuzenleyebilir: z.boolean(),
      gorevOlusturabilir: z.boolean(),
    }),
    ozet: z.object({ toplam: z.int(), uygunluk: counts, durum: counts, dikkatGerektiren: z.int() }),
    satirlar: z.array(
      listed.extend({
        sorumlu: z.enum(MERKEZ_SORUMLULAR),
        ekran: nullableText,
        ekranAdi: nullableText,
        ekranErisilebilir: z.boolean(),
        uygunluk: z.enum(MERKEZ_UYGUNLUKLAR),
        durum: z.enum(MERKEZ_DURUMLAR),
        dikkat: z.boolean(),
        kosullu: z.boolean(),
        aciklama: z.string(),
        adet: z.int(),
        sonTarih: nullableText,
      }),
    ),
    profil: z.array(
      z.object({
        soruKodu: z.string(),
        soru: z.string(),
        cevap: z.enum(CEVAPLAR).nullable(),
        version: z.int().nullable(),
        deger: z.enum(['evet', 'hayir', 'belirsiz']),
        kaynak: z.enum(['cevap', 'kayit', 'yok']),
        aciklama: z.string(),
      }),
    ),
  }),
  permission: 'read',
  module: 'uyum',
});
export type MerkezView = z.output<typeof merkezDurum.output>;

export const merkezKapsam = defineProcedure({
  name: 'merkez.kapsam',
  description: 'Programın hangi yükümlülük gruplarını ne kadar kapsadığını verir.',
  input: z.object({}),
  output: z.object({
    surum: z.string(),
    kararlar: z.array(
      listed.extend({
        karar: z.enum(KAPSAM_KARARLARI),
        kararAdi: z.string(),
        gerekce: z.string(),
        kanit: z.array(z.string()),
        satirlar: z.array(z.string()),
        sonraki: nullableText,
      }),
    ),
    sayim: counts,
  }),
  permission: 'read',
  module: 'uyum',
});

/**
 * `version` must be sent even when it is null, the value that `merkez.durum` gives for a question
 * without a version. The schema limits `soruKodu` to 40 characters but doesn't check that such a
 * question exists.
 */
export const merkezProfilKaydet = defineProcedure({
  name: 'merkez.profilKaydet',
  description: 'Şirket profilinin bir sorusuna verilen cevabı kaydeder.',
  input: z.object({
    companyId: idSchema,
    soruKodu: z.string().max(40),
    cevap: z.enum(CEVAPLAR),
    version: versionSchema.nullable(),
    reason: optionalText(500),
  }),
  output: z.object({ ok: z.literal(true), version: z.int() }),
  permission: 'edit',
  module: 'uyum',
  audit: true,
  periodExempt: 'Profil cevabı bir döneme ait değildir.',
});

export const merkezContracts = [merkezDurum, merkezKapsam, merkezProfilKaydet] as const;
