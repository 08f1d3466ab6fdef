/*
 * Declares the procedures that calculate taxes, save a calculation and read it back, as schemas
 * and permissions without any calculating code. A generic helper builds a read procedure per tax
 * tool, pairing that tool's own input schema with a shared result schema. Saving takes the input
 * and not a result, so the stored figures are calculated again rather than accepted from the
 * caller. The saved record's id then leads to reading, PDF export and the status change.
 * Suggestions and parameter states are separate reads that take a tool's key.
 */
import { z } from 'zod';
import { askedParameterSchema } from '../../parametre/uses.ts';
import { vergiSonucSchema } from '../../vergi/hesap/transfer.ts';
import { VERGI_GIRDILERI, vergiHesapIstegiSchema } from '../../vergi/requests.ts';
import { VERGI_ARAC_TANIMLARI, VERGI_ARACLARI, type VergiAraci } from '../../vergi/tools.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  isoDateSchema,
  monthSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';

/** A value that the program knows and the user may take into the form. */
export const vergiOneriAlaniSchema = z.object({
  key: z.string(),
  label: z.string(),
  figure: figureDtoSchema,
});

/**
 * One output shape serves every tool, so what a tool has no use for must still be sent: belgeler,
 * muavinler and takvim as empty arrays, run, reason, oncekiKdv and ozetEkrani as null. Only
 * ceyrekler, defterKazanci and iliskiliAdaylari may be left out altogether. Fields ending in Minor
 * are integers, so an amount with a fraction fails the schema, while the two rates of a
 * certificate travel as strings.
 */
export const vergiHesapOneriler = defineProcedure({
  name: 'vergiHesap.oneriler',
  description:
    'Programdaki veriden öneriler: son analizden ticari kâr, öz kaynak ve yabancı kaynak; teşvik belgeleri; muavin yüklemeleri; geçici vergi takvimi; önceki dönem KDV devri.',
  input: z.object({
    companyId: idSchema,
    arac: z.enum(VERGI_ARACLARI),
    yil: orNone(yilSchema),
    donem: orNone(monthSchema),
    /** Of the reduced corporate tax, whose other period is the year. */
    ceyrek: orNone(z.int().min(1).max(4)),
    /** The suggestions then come from this period or from none. */
    periodId: orNone(idSchema),
  }),
  output: z.object({
    run: z.object({ id: z.string(), periodLabel: z.string(), finishedAt: z.string().nullable() }).nullable(),
    /** Why something is not suggested. */
    reason: z.string().nullable(),
    alanlar: z.array(vergiOneriAlaniSchema),
    belgeler: z.array(
      z.object({
        id: z.string(),
        label: z.string(),
        yatirimaKatkiOrani: z.string(),
        vergiIndirimOrani: z.string(),
        sabitYatirimMinor: z.int(),
        rejim: z.string(),
        bolge: z.int().nullable(),
        belgeTarihi: z.string().nullable(),
      }),
    ),
    muavinler: z.array(
      z.object({
        id: z.string(),
        label: z.string(),
        periodStart: z.string().nullable(),
        periodEnd: z.string().nullable(),
      }),
    ),
    takvim: z.array(z.object({ dueDate: z.string(), title: z.string(), periodLabel: z.string().nullable() })),
    oncekiKdv: z
      .object({
        id: z.string(),
        title: z.string(),
        periodLabel: z.string(),
        devredenMinor: z.int(),
        createdAt: z.string(),
        /** Why the amount isn't certain. */
        kusur: z.string().nullable(),
      })
      .nullable(),
    /** Only for provisional tax: the quarters of the company's fiscal year. */
    ceyrekler: z.array(z.object({ donem: z.int(), etiket: z.string() })).optional(),
    /** Where a company without a trial balance has its earnings. */
    ozetEkrani: z.object({ baslik: z.string(), yol: z.string() }).nullable(),
    /** Only for the annual income tax: the year's earnings by the single-entry book, as an item of the return. */
    defterKazanci: z
      .object({
        tur: z.enum(['ticari', 'zirai', 'serbestMeslek']),
        kazanc: figureDtoSchema,
        brutMinor: z.int(),
        giderMinor: z.int(),
        stopajMinor: z.int(),
      })
      .optional(),
    /** Only for transfer pricing: other companies, and the sub-accounts of 131, 231, 331 and 431. */
    iliskiliAdaylari: z
      .array(
        z.object({
          ad: z.string(),
          kaynak: z.enum(['sirketKarti', 'mizan']),
          hesap: z.string().nullable(),
          bakiye: figureDtoSchema.nullable(),
        }),
      )
      .optional(),
  }),
  permission: 'read',
  module: 'uyum',
});
/**
 * Derived from the output schema, so a field changed there changes here too. A reader has to
 * handle undefined for the optional fields and null for the nullable ones.
 */
export type VergiOnerileri = z.output<typeof vergiHesapOneriler.output>;

/** None calculates for no company. */
const companyId = orNone(idSchema);
/** The chosen period: where two fiscal years bear one name, the form's year is the one in which it lies. */
const periodId = orNone(idSchema);
/**
 * Shared by the three audited procedures below: saving, the status change and the PDF. The read
 * procedures carry neither the audit mark nor this text.
 */
const NO_MONTH = 'Vergi hesabı karar desteğidir; deftere kayıt yapmaz.';

/**
 * The type parameter keeps the literal key, so girdi gets the schema of that one tool and not a
 * union of them all. For example, tool('kdv') is named 'vergiHesap.kdv' and takes
 * VERGI_GIRDILERI.kdv. The tools share the name prefix with the fixed procedures below, so a tool
 * key such as 'liste' or 'pdf' would give two procedures the same name.
 */
const tool = <Arac extends VergiAraci>(arac: Arac) =>
  defineProcedure({
    name: `vergiHesap.${arac}`,
    description: `${VERGI_ARAC_TANIMLARI[arac].aciklama} Hiçbir şey kaydetmez.`,
    input: z.object({ companyId, periodId, girdi: VERGI_GIRDILERI[arac] }),
    output: vergiSonucSchema,
    permission: 'read',
    module: 'uyum',
  });

/**
 * The satisfies clause makes a missing or unknown tool key a compile error, yet keeps the precise
 * type of each entry, which an annotation would widen to unknown. It doesn't compare a key with
 * its argument: kdv: tool('gelir') would still compile, so the two must be kept equal by hand.
 */
export const vergiAracContracts = {
  kurumlar: tool('kurumlar'),
  gelir: tool('gelir'),
  kdv: tool('kdv'),
  damga: tool('damga'),
  mtv: tool('mtv'),
  yenidenDegerleme: tool('yenidenDegerleme'),
  finansman: tool('finansman'),
  binekOto: tool('binekOto'),
  tesvik: tool('tesvik'),
  makbuz: tool('makbuz'),
  adat: tool('adat'),
  geciciVergi: tool('geciciVergi'),
  kdvIade: tool('kdvIade'),
  amortisman: tool('amortisman'),
  reeskont: tool('reeskont'),
  transferFiyat: tool('transferFiyat'),
  indirimliKv: tool('indirimliKv'),
} as const satisfies Record<VergiAraci, unknown>;

/**
 * One shape for the saved records of all tools. That is why input is an open record: its fields
 * depend on the tool, and a reader has to narrow them himself. kind and status are plain strings
 * here, so the schema doesn't hold them to the tool list or to the two states that the status
 * change accepts.
 */
const taxCalculationSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: nullableText,
  companyName: nullableText,
  kind: z.string(),
  title: z.string(),
  periodLabel: z.string(),
  asOf: z.string(),
  input: z.record(z.string(), z.unknown()),
  /** None when what was saved can no longer be read. */
  result: vergiSonucSchema.nullable(),
  /** Why what it started from no longer stands. */
  outdated: nullableText,
  summary: z.string(),
  unverified: z.boolean(),
  status: z.string(),
  note: nullableText,
});
export type TaxCalculation = z.output<typeof taxCalculationSchema>;

/**
 * The title is trimmed before its length is checked, so three spaces become an empty string and
 * fail with the message, while 200 characters with a space at the end still pass. The answer is
 * the whole saved record, so the caller gets its id and result without a second read.
 */
export const vergiHesapKaydet = defineProcedure({
  name: 'vergiHesap.kaydet',
  description: 'Bir vergi hesabını girdisinden yeniden hesaplar ve sonucuyla kaydeder.',
  input: z.object({
    companyId,
    periodId,
    title: z.string().trim().min(1, 'Hesaba bir ad verin.').max(200),
    note: optionalText(1000),
    hesap: vergiHesapIstegiSchema,
  }),
  output: taxCalculationSchema,
  permission: 'create',
  module: 'uyum',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * total stands beside the rows so that the caller can work out the pages: with a total of 120 and
 * the default limit of 50, the offsets are 0, 50 and 100, and the last page has 20 rows. A limit
 * of 0 or 201 is rejected, not brought into range.
 */
export const vergiHesapListe = defineProcedure({
  name: 'vergiHesap.liste',
  description:
    'Kayıtlı vergi hesaplarını en yeniden başlayarak sayfa sayfa verir; şirketten bağımsız olanlar her listede yer alır.',
  input: z.object({
    companyId,
    arac: orNone(z.enum(VERGI_ARACLARI)),
    includeArchived: z.boolean().default(false),
    offset: z.int().min(0).default(0),
    limit: z.int().min(1).max(200).default(50),
  }),
  output: z.object({ rows: z.array(taxCalculationSchema), total: z.int() }),
  permission: 'read',
  module: 'uyum',
});

/**
 * The result is the one from the day of saving and isn't calculated anew. Whether its starting
 * point still stands is told by outdated, and result can be null, so a caller must check both
 * before showing figures.
 */
export const vergiHesapGetir = defineProcedure({
  name: 'vergiHesap.getir',
  description: 'Kayıtlı bir vergi hesabını girdisi ve kaydedildiği günkü sonucuyla verir.',
  input: z.object({ id: idSchema }),
  output: taxCalculationSchema,
  permission: 'read',
  module: 'uyum',
});

/**
 * Archiving and bringing back are one procedure, told apart by status. The caller sends the
 * record's version along with its id, and a reason.
 */
export const vergiHesapDurum = defineProcedure({
  name: 'vergiHesap.durum',
  description: 'Kayıtlı bir vergi hesabını arşive alır ya da yeniden etkinleştirir.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(['aktif', 'arsiv']),
    reason: reasonSchema,
  }),
  output: taxCalculationSchema,
  permission: 'edit',
  module: 'uyum',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Needs the export permission and is audited although it changes no calculation. The figures are
 * those stored with the record, so a PDF written later agrees with what was saved.
 */
export const vergiHesapPdf = defineProcedure({
  name: 'vergiHesap.pdf',
  description: 'Kayıtlı bir vergi hesabını, kaydedildiği günkü sonucuyla PDF dosyası olarak yazar.',
  input: z.object({ id: idSchema, openAfter: z.boolean().default(false) }),
  output: reportOutputSchema,
  permission: 'export',
  module: 'uyum',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The asked parameter's own status is omitted and durum takes its place with four values. Without
 * the omit, the output would require both fields. The states hold for the given date, so the same
 * tool can give another answer for another tarih.
 */
export const vergiHesapParametreDurumu = defineProcedure({
  name: 'vergiHesap.parametreDurumu',
  description:
    'Bir vergi aracının okuduğu yasal parametrelerin verilen tarihteki değerlerini ve durumlarını verir.',
  input: z.object({ arac: z.enum(VERGI_ARACLARI), tarih: isoDateSchema }),
  output: z.array(
    askedParameterSchema.omit({ status: true }).extend({
      name: nullableText,
      durum: z.enum(['onayli', 'dogrulanmali', 'baslangic', 'yok']),
    }),
  ),
  permission: 'read',
  module: 'uyum',
});

/**
 * A tool added to the object above comes in by itself through Object.values, but any other new
 * procedure has to be listed here by hand. The keys of that object are lost in the list, so a tool
 * is recognised here by its name.
 */
export const vergiHesapContracts = [
  ...Object.values(vergiAracContracts),
  vergiHesapOneriler,
  vergiHesapKaydet,
  vergiHesapListe,
  vergiHesapGetir,
  vergiHesapDurum,
  vergiHesapPdf,
  vergiHesapParametreDurumu,
] as const;
