/*
 * Declares the calls that link legislation to the program's own values, accounts and screens, and
 * that follow what a change of law does to them. Links are suggested from citations or added by
 * hand, and then decided on. A scan compares recorded changes with the links and yields impacts,
 * each pointing back through eslemeId. Impacts are then given a status or note or put on the
 * calendar. Links and impacts carry a surum that the calls changing them ask for.
 */
import { z } from 'zod';
import {
  ESLEME_DURUMLARI,
  ESLEME_HEDEF_TURLERI,
  ESLEME_KARARLARI,
  ESLEME_KAYNAKLARI,
  ETKI_DURUMLARI,
} from '../../mevzuat/esleme/adlar.ts';
import { parametreIsaretiSchema } from '../../parametre/parametre-isareti.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema, nullableText, reasonSchema, versionSchema } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';
import { belgeSecimi } from './belge-secimi.ts';

/**
 * Used for amounts; the surum fields call z.int() directly, with the same check.
 */
const count = z.int();

/**
 * A plain set of fields, not a schema, so that it can be spread into links and impacts. Both then
 * name a document or article in the same way.
 */
const provision = {
  belgeTur: z.string(),
  belgeNo: z.string(),
  belgeEtiketi: z.string(),
  /** None for the whole document. */
  maddeAnahtari: nullableText,
  maddeEtiketi: nullableText,
};

/**
 * Spread into links and impacts as well, so an impact names its target without a look-up of the
 * link.
 */
const target = {
  hedefTur: z.enum(ESLEME_HEDEF_TURLERI),
  hedefTurAdi: z.string(),
  hedefKod: z.string(),
  hedefAd: z.string(),
  hedefRota: z.string(),
};

/**
 * Returned by the list and also by the decision and add calls, so the caller can replace its row
 * and has the new surum at hand for the next decision.
 */
export const eslemeSchema = z.object({
  id: z.string(),
  surum: z.int(),
  kaynak: z.enum(ESLEME_KAYNAKLARI),
  kaynakAdi: z.string(),
  durum: z.enum(ESLEME_DURUMLARI),
  durumAdi: z.string(),
  ...provision,
  ...target,
  /** The codes of the ledger that a legal value's code covers. */
  hedefKodlari: z.array(z.string()),
  dayanak: z.string(),
  paketSurumu: nullableText,
  kararZamani: nullableText,
  olusturma: z.string(),
});
export type EslemeDto = z.output<typeof eslemeSchema>;

/**
 * One change can touch several targets and so give several impacts; olayAnahtari groups them.
 * eslesmeDuzeyi tells whether the match was on the whole document or on an article.
 */
export const etkiSchema = z.object({
  id: z.string(),
  surum: z.int(),
  eslemeId: z.string(),
  kaynakTuru: z.enum(['kart', 'surum']),
  kaynakKimligi: z.string(),
  /** The same for all impacts of one change. */
  olayAnahtari: z.string(),
  analizId: nullableText,
  belgeId: nullableText,
  belgeAdi: nullableText,
  ...provision,
  ...target,
  eslesmeDuzeyi: z.enum(['belge', 'madde']),
  islemAdi: nullableText,
  yururlukTarihi: nullableText,
  ozet: z.string(),
  durum: z.enum(ETKI_DURUMLARI),
  durumAdi: z.string(),
  kullaniciNotu: nullableText,
  vadeTakvimiId: nullableText,
  vadeTarihi: nullableText,
  tespitZamani: z.string(),
  dogrulaRotasi: z.string(),
  gorevAnahtari: z.string(),
  gorevBasligi: z.string(),
  acik: z.boolean(),
});
export type EtkiDto = z.output<typeof etkiSchema>;

/**
 * etkiDurumu narrows the impacts and defaults to "hepsi", which asks for all of them.
 */
export const mevzuatEslemeEtki = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.eslemeEtki',
  description: 'Mevzuat değişikliklerinin programdaki etkilerini ve maddelerin eşlemelerini verir.',
  input: z.object({ etkiDurumu: z.enum(['bekleyen', 'hepsi']).default('hepsi') }),
  output: z.object({
    etkiler: z.array(etkiSchema),
    eslemeler: z.array(eslemeSchema),
    sayilar: z.object({
      etkiToplam: count,
      etkiYeni: count,
      etkiIncelendi: count,
      etkiIlgisiz: count,
      etkiParametreGuncellendi: count,
      eslemeGecerli: count,
      eslemeOneri: count,
      eslemeReddedilen: count,
      eslemePasif: count,
      isaretliParametre: count,
    }),
    yazilmamisOneriSayisi: count,
    hukukiNot: z.string(),
    degerNotu: z.string(),
  }),
});

/**
 * toplamOneri stands beside eklenen because a repeated run may add nothing while suggestions still
 * exist.
 */
export const mevzuatEslemeOneriUret = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.eslemeOneriUret',
  description: 'Yasal parametrelerin dayanak metinlerindeki atıflardan eşleme önerileri yazar.',
  input: z.object({}),
  output: z.object({ eklenen: count, toplamOneri: count, ileti: z.string() }),
});

/**
 * All four decisions go through karar, so a new kind of decision is added to ESLEME_KARARLARI and
 * not as another call.
 */
export const mevzuatEslemeKarar = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.eslemeKarar',
  description: 'Bir eşlemeyi onaylar, reddeder, pasife alır ya da yeniden etkinleştirir.',
  input: z.object({ eslemeId: idSchema, surum: versionSchema, karar: z.enum(ESLEME_KARARLARI) }),
  output: eslemeSchema,
});

/**
 * belgeSecimi is spread as fields, which brings its clean-up along: "0193" arrives as "193".
 * maddeTuru and maddeNo may be null but not left out, so a caller has to say explicitly that it
 * names no article.
 */
export const mevzuatEslemeEkle = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.eslemeEkle',
  description: 'Bir belgeyi ya da maddesini programın bir değerine, hesabına ya da ekranına bağlar.',
  input: z.object({
    ...belgeSecimi,
    hedefTur: z.enum(ESLEME_HEDEF_TURLERI),
    hedefKod: z.string().trim().min(1, 'Hedefin kodunu yazın.').max(200, 'Hedef kodu en fazla 200 karakter.'),
    gerekce: reasonSchema,
  }),
  output: eslemeSchema,
});

export const mevzuatEtkiTara = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.etkiTara',
  description: 'Kayıtlı değişiklik kartlarını ve değişen metinleri eşlemelerle karşılaştırır.',
  input: z.object({}),
  output: z.object({
    yeniEtki: count,
    taranan: z.object({ kart: count, belge: count }),
    ileti: z.string(),
  }),
});

/**
 * Bounds one request of either call that takes etkiler.
 */
const MOST_IMPACTS = 500;
/**
 * This note belongs to an impact and has its own limit, twice the 2000 allowed for research and
 * ruling notes.
 */
const LONGEST_NOTE = 4000;
/**
 * Shared input of the update and calendar calls. Each entry has its own surum, so every selected
 * impact is sent in the version that was read, not under one number for the whole selection.
 */
const etkiler = z
  .array(z.object({ etkiId: idSchema, surum: versionSchema }))
  .max(MOST_IMPACTS, `Tek seferde en fazla ${MOST_IMPACTS} etki seçilebilir.`);

/**
 * durum and kullaniciNotu are optional separately, so one can be sent without the other. Trimming
 * comes first, so a note of blanks counts as empty and clears the stored one; leaving the field
 * out is a different request.
 */
export const mevzuatEtkiGuncelle = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.etkiGuncelle',
  description: 'Seçilen etkilerin durumunu ve notunu kaydeder.',
  input: z.object({
    etkiler,
    durum: z.enum(ETKI_DURUMLARI).optional(),
    /** An empty one clears the note. */
    kullaniciNotu: z
      .string()
      .trim()
      .max(LONGEST_NOTE, `Not en fazla ${LONGEST_NOTE} karakter olabilir.`)
      .optional(),
  }),
  output: z.object({ guncellenen: count, ileti: z.string() }),
});

/**
 * The caller may omit tarih, so the reply states the date used. yeniSatir tells a fresh calendar
 * entry from one that was already there.
 */
export const mevzuatEtkiTakvimeEkle = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.etkiTakvimeEkle',
  description: 'Bir değişikliğin yürürlük tarihini Vade Takvimi’ne ekler.',
  input: z.object({ etkiler, tarih: isoDateSchema.optional() }),
  output: z.object({ takvimId: z.string(), tarih: z.string(), yeniSatir: z.boolean(), ileti: z.string() }),
});

export const mevzuatParametreIsaretleri = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.parametreIsaretleri',
  description: 'Dayandığı madde değişmiş olan yasal parametreleri verir.',
  input: z.object({}),
  output: z.object({
    isaretler: z.array(parametreIsaretiSchema),
    etiket: z.string(),
    eslemeRotasi: z.string(),
  }),
});

/**
 * The tuple preserves the type of each contract; a new procedure has to be listed here too.
 */
export const mevzuatEslemeContracts = [
  mevzuatEslemeEtki,
  mevzuatEslemeOneriUret,
  mevzuatEslemeKarar,
  mevzuatEslemeEkle,
  mevzuatEtkiTara,
  mevzuatEtkiGuncelle,
  mevzuatEtkiTakvimeEkle,
  mevzuatParametreIsaretleri,
] as const;
