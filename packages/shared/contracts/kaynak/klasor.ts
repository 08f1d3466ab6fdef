/*
 * Declares the contracts for taking companies and sources out of an accounting program's folder. A
 * scan begins by choosing the folder, which lists files without opening them, and its `scanId`
 * then leads the later steps to the same scan. From there the contents can be read in portions,
 * one firm-year made ready as a source, or employees suggested. A second path reads the firms from
 * the program's description files, lets the user correct a row by hand and opens company cards for
 * the chosen keys. Tax certificates can be read with or without a scan.
 */
import { z } from 'zod';
import { verdictSchema } from '../../belge/verdict.ts';
import { DOSYA_DURUMLARI, DOSYA_TURLERI } from '../../kaynak/klasor/dosya-ozeti.ts';
import { taramaFirmasiSchema } from '../../kaynak/klasor/firmalar.ts';
import { programTanisiSchema } from '../../kaynak/kunye/program.ts';
import { kunyeSatiriSchema } from '../../kaynak/kunye/satir.ts';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { levhaTablosuSchema } from '../belge/levha-oturum.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, optionalText } from '../fields.ts';
import { dataSourceSchema } from './kaynak.ts';

/**
 * A key is handed out by an earlier answer and sent back as it was. An empty one is refused, so
 * that a missing choice can't pass for a key.
 */
const keySchema = z.string().min(1).max(500);
/**
 * The base for operations that look at or change a scan already held, with no long job of their
 * own. Those that read files add a job id through `scanJob`.
 */
const ofScan = z.object({ scanId: z.string().max(64) });
const scanJob = ofScan.extend({ jobId: jobIdSchema });
/**
 * Both limits belong to the range: 1990 and 2100 pass, 1989 and 2101 fail. They share one message,
 * so the user reads the whole range whichever end was missed.
 */
const yearSchema = z
  .int()
  .min(1990, 'Yıl 1990 ile 2100 arasında olmalıdır.')
  .max(2100, 'Yıl 1990 ile 2100 arasında olmalıdır.');

/**
 * Applies to what reads the folder or acts on the scan. `zirveKls.tarama` stays out of it: it just
 * gives the state held so far, so the read permission is enough and no audit entry is asked for.
 */
const folderWork = {
  permission: 'import',
  module: 'analiz',
  audit: true,
  periodExempt: 'Program klasöründen okuma hiçbir ayın muhasebe kaydını değiştirmez.',
} as const;

/**
 * Both the first listing and each later reading answer with this one shape, so a caller can
 * replace its state as a whole. `turSayilari` needs a count for each kind in DOSYA_TURLERI, 0
 * where none was found, since a record over an enum is exhaustive in Zod 4. `sinirAsildi` tells
 * that the walk stopped at a limit, in which case the counts cover a part of the folder.
 */
const taramaSchema = z.object({
  scanId: z.string(),
  klasorAdi: z.string(),
  secilenKlasorAdi: z.string(),
  kokNotu: nullableText,
  adayDosya: z.int(),
  turSayilari: z.record(z.enum(DOSYA_TURLERI), z.int()),
  toplamBayt: z.number(),
  gezilenGirdi: z.int(),
  sinirAsildi: z.boolean(),
  sinirNedeni: nullableText,
  taramaSureMs: z.number(),
  okunan: z.int(),
  okunamayan: z.int(),
  atlanan: z.int(),
  bekleyen: z.int(),
  yasakSutunSayisi: z.int(),
  firmalar: z.array(
    taramaFirmasiSchema.extend({ kayitli: z.object({ companyId: z.string(), ad: z.string() }).nullable() }),
  ),
  sorunluDosyalar: z.array(
    z.object({
      id: z.string(),
      yol: z.string(),
      tur: z.enum(DOSYA_TURLERI),
      boyutBayt: z.number(),
      durum: z.enum(DOSYA_DURUMLARI),
      neden: nullableText,
    }),
  ),
  degerlendirme: verdictSchema,
  onbellektenGelen: z.int(),
});
export type KlasorTaramasi = z.output<typeof taramaSchema>;
/**
 * Taken from the element of `firmalar`, so it includes the `kayitli` field that is added to the
 * scanned firm here.
 */
export type KlasorFirmasi = KlasorTaramasi['firmalar'][number];

/** Of a new card whose source doesn't tell it. */
const newBookType = z.enum(BOOK_TYPE_CODES).nullable().default(null);

/**
 * Needs no `scanId`, because this is where one comes from. The schema doesn't tie `status` to
 * `tarama`, so a caller has to test the scan for null and not rely on the type following from
 * 'ok'.
 */
export const zirveKlsKlasorSec = defineProcedure({
  name: 'zirveKls.klasorSec',
  description:
    'Seçilen program klasöründeki veri ve yedek dosyalarını, hiçbirini açmadan listeler. Klasöre yazmaz.',
  input: z.object({ jobId: jobIdSchema }),
  output: z.object({ status: z.enum(['ok', 'iptal']), tarama: taramaSchema.nullable() }),
  ...folderWork,
});

/**
 * `dosyaSiniri` bounds one portion, so a large folder can be read over several calls that each
 * answer with the state of the whole scan. With `yenidenOku` left at false, a caller doesn't ask
 * for files to be read again.
 */
export const zirveKlsIcerikOku = defineProcedure({
  name: 'zirveKls.icerikOku',
  description:
    'Taranan dosyaların bir bölümünü geçici, salt okunur kopyalarından okur: firma kartı, yıl ve defter bilgisi.',
  input: scanJob.extend({ yenidenOku: z.boolean().default(false), dosyaSiniri: z.int().min(1).optional() }),
  output: taramaSchema,
  ...folderWork,
});

export const zirveKlsTarama = defineProcedure({
  name: 'zirveKls.tarama',
  description: 'Klasör taramasının son durumunu verir. Hiçbir kaydı değiştirmez.',
  input: ofScan,
  output: taramaSchema,
  permission: 'read',
  module: 'analiz',
});

/**
 * `firmaKey`, `kunyeKey` and `dosyaId` are each optional, so the schema accepts a call without
 * them; how the file is then found is up to the handler. The answer gives the ids of company,
 * period and source together, enough to go on working without another query.
 */
export const zirveKlsHazirla = defineProcedure({
  name: 'zirveKls.hazirla',
  description:
    'Bir firma-yılın dosyasından salt okunur kopya alır; şirketini, dönemini ve veri kaynağını hazırlar.',
  input: scanJob.extend({
    yil: yearSchema,
    firmaKey: keySchema.optional(),
    kunyeKey: keySchema.optional(),
    dosyaId: keySchema.optional(),
    /** The user agreed that a card is opened, or taken out of the archive. */
    yeniSirketAc: z.boolean().default(false),
    defterTuru: newBookType,
  }),
  output: z.object({
    companyId: z.string(),
    sourceId: z.string(),
    periodId: z.string(),
    donemEklendi: z.boolean(),
    source: dataSourceSchema,
    uyarilar: z.array(z.string()),
  }),
  ...folderWork,
});

/**
 * `kimlikNumarasiOkunmadi` is a literal true, so an answer that can't state that identity numbers
 * were left unread doesn't fit the contract. The rows are suggestions and nothing is saved.
 * `kesildi` marks a list that was cut short.
 */
export const zirveKlsSgkOku = defineProcedure({
  name: 'zirveKls.sgkOku',
  description:
    'Bir firma-yılın çalışanlarını, kimlik numaralarını okumadan önerir. Hiçbir kaydı değiştirmez.',
  input: scanJob.extend({ firmaKey: keySchema, yil: yearSchema }),
  output: z.object({
    durum: z.enum(['okundu', 'bos', 'bulunamadi']),
    mesaj: z.string(),
    tablo: nullableText,
    sutunlar: z.array(z.string()),
    satirlar: z.array(
      z.object({
        code: z.string(),
        displayName: nullableText,
        birthDate: nullableText,
        hireDate: nullableText,
        exitDate: nullableText,
        disabled: z.boolean().nullable(),
      }),
    ),
    kesildi: z.boolean(),
    uyarilar: z.array(z.string()),
    kimlikNumarasiOkunmadi: z.literal(true),
  }),
  ...folderWork,
});

/**
 * `partial` frees `scanId` alone; `jobId` stays required. Without a scan there are no scanned
 * firms to match against, just the registered companies. The counters are extended through
 * `shape`, because giving `sayilar` a new object would drop those of the base table.
 */
export const zirveKlsLevhaKlasoruOku = defineProcedure({
  name: 'zirveKls.levhaKlasoruOku',
  description:
    'Bir klasördeki vergi levhalarını okur, şirketlerle ve taranan firmalarla eşleştirir. Hiçbir kaydı değiştirmez.',
  input: scanJob.partial({ scanId: true }),
  output: levhaTablosuSchema.extend({
    status: z.enum(['ok', 'iptal']),
    oturum: nullableText,
    sayilar: levhaTablosuSchema.shape.sayilar.extend({ sinirAsildi: z.boolean() }),
    degerlendirme: verdictSchema,
  }),
  ...folderWork,
});

/**
 * `yedekOzeti` is null when there is no backup summary to give. `yasakAnahtarSayisi` is a bare
 * count, so the answer can mention withheld keys without carrying them.
 */
const kunyeListesiSchema = z.object({
  program: programTanisiSchema.extend({ mesaj: nullableText }),
  kaynakTuru: z.enum(['ini', 'zip', 'yok']),
  satirlar: z.array(kunyeSatiriSchema),
  okunamayan: z.int(),
  yasakAnahtarSayisi: z.int(),
  degerlendirme: verdictSchema,
  yedekOzeti: z
    .object({
      toplam: z.int(),
      eslesen: z.int(),
      eslesmeyen: z.int(),
      firmaYil: z.int(),
      nedenler: z.array(z.object({ neden: z.string(), sayi: z.int() })),
    })
    .nullable(),
});
export type KunyeListesi = z.output<typeof kunyeListesiSchema>;

export const zirveKlsKunyeOku = defineProcedure({
  name: 'zirveKls.kunyeOku',
  description:
    'Taranan klasörün firmalarını tanıtım dosyalarından, yıllarıyla listeler. Şifre alanlarını okumaz.',
  input: scanJob,
  output: kunyeListesiSchema,
  ...folderWork,
});

/**
 * The correction holds for this scan alone and must come before the transfer to have an effect
 * there. The lengths are bounded here, but the form of the tax number isn't checked by the schema.
 */
export const zirveKlsKunyeDuzelt = defineProcedure({
  name: 'zirveKls.kunyeDuzelt',
  description: 'Listedeki bir firmaya, yalnız bu tarama için elle unvan ve vergi numarası verir.',
  input: ofScan.extend({ key: keySchema, unvan: z.string().max(1000), kimlikNo: z.string().max(40) }),
  output: z.object({ satir: kunyeSatiriSchema, degerlendirme: verdictSchema }),
  ...folderWork,
});

/**
 * The reason decides between two behaviours: null leaves registered cards as they are, while a
 * text of at least 5 characters lets them be updated. A text of 4 characters is refused instead of
 * being taken as null, so an intended update is not dropped in silence. Each row has its own
 * outcome, with 'mevcut' for a card that was already there.
 */
export const zirveKlsKunyeAktar = defineProcedure({
  name: 'zirveKls.kunyeAktar',
  description:
    'Seçilen firmaların şirket kartlarını açar; aynı vergi numarasıyla ikinci kart açmaz. Gerekçe verilirse kayıtlı kartları günceller.',
  input: ofScan.extend({
    keys: z.array(keySchema).min(1, 'Aktarılacak en az bir firma seçin.').max(1000),
    guncellemeGerekcesi: optionalText(500).refine(
      (reason) => reason === null || reason.length >= 5,
      'Güncelleme için gerekçe yazın.',
    ),
    defterTuru: newBookType,
  }),
  output: z.object({
    satirlar: z.array(
      z.object({
        key: z.string(),
        durum: z.enum(['olusturuldu', 'guncellendi', 'mevcut', 'hata']),
        companyId: nullableText,
        mesaj: z.string(),
      }),
    ),
  }),
  ...folderWork,
});

export const klasorContracts = [
  zirveKlsKlasorSec,
  zirveKlsIcerikOku,
  zirveKlsTarama,
  zirveKlsHazirla,
  zirveKlsSgkOku,
  zirveKlsLevhaKlasoruOku,
  zirveKlsKunyeOku,
  zirveKlsKunyeDuzelt,
  zirveKlsKunyeAktar,
] as const;
