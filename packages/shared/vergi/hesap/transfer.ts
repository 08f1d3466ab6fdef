// A result as it crosses to the window and is saved.
import { z } from 'zod';
import { parameterUseSchema } from '../../parametre/uses.ts';
import { figureDtoSchema, toFigureDto } from '../../wire/figure-dto.ts';
import { parseJson } from '../../wire/parse-json.ts';
import type { BinekEki } from '../binek/binek-oto.ts';
import type { IndirimliKvEki } from '../tesvik/indirimli-kv.ts';
import { VERGI_ARACLARI } from '../tools.ts';
import { type JournalEntryProposal, journalEntryProposalSchema } from '../yevmiye/proposal.ts';
import { VERGI_SUTUN_TURLERI, type VergiKalemi, type VergiSonuc } from './result.ts';
import { VERGI_SORUMLULUK_NOTU } from './texts.ts';

const texts = z.array(z.string());
const optionalInt = z.int().nullable();

/**
 * An item in its wire form, shared by the main list and the vehicle parts. `kalemDto` makes it.
 */
const kalemSchema = z.object({
  key: z.string(),
  label: z.string(),
  figure: figureDtoSchema,
  vurgu: z.boolean().optional(),
  aciklama: z.string().optional(),
});
export type VergiKalemiDto = z.output<typeof kalemSchema>;

const tabloSchema = z.object({
  key: z.string(),
  title: z.string(),
  columns: z.array(z.object({ key: z.string(), label: z.string(), type: z.enum(VERGI_SUTUN_TURLERI) })),
  rows: z.array(z.record(z.string(), z.string().nullable())),
});

/**
 * `binekEkDto` must return this shape, so a field added here has to come from the calculator's own
 * vehicle data or be converted there.
 */
const binekEkSchema = z.object({
  araclar: z.array(
    z.object({
      index: z.int(),
      ad: z.string(),
      edinme: z.string(),
      iktisapYili: optionalInt,
      iktisapAyi: optionalInt,
      itfaSuresi: optionalInt,
      sonYil: optionalInt,
      kistUygulandi: z.boolean(),
      istisna: z.boolean(),
      otvKdvTercihi: z.enum(['maliyet', 'gider']),
      ozet: z.array(kalemSchema),
      takvim: tabloSchema.nullable(),
      karsilastirma: z.object({ tablo: tabloSchema, cumle: z.string() }).nullable(),
      satis: z.object({ kalemler: z.array(kalemSchema), notlar: texts }).nullable(),
      yevmiye: z.array(journalEntryProposalSchema),
    }),
  ),
  tercihler: z.object({ giderHesabi: z.string(), kkegIzleme: z.string() }),
  yuvarlama: z.string(),
  yevmiyeNotu: z.string(),
});
export type BinekEkDto = z.output<typeof binekEkSchema>;

/**
 * Amounts are whole numbers in minor units. The defaults of zero let a saved result that lacks
 * those keys still parse, but code that builds this part must supply them, as the output type
 * requires them.
 */
const indirimliKvEkSchema = z.object({
  senaryo: z.string(),
  donem: z.string(),
  /** As typed, at most the base; results from before have none. */
  donemKazanci: z.object({ yatirimMinor: optionalInt, digerMinor: optionalInt }).optional(),
  belgeler: z.array(
    z.object({
      belgeId: z.string(),
      belgeNo: z.string(),
      dahil: z.boolean(),
      neden: z.string().nullable(),
      yatirimKumulatifMinor: z.int(),
      digerKumulatifMinor: z.int(),
      /** Of these earnings, those from production and exports. */
      yatirimUretimMinor: z.int().default(0),
      yatirimIhracatMinor: z.int().default(0),
      digerUretimMinor: z.int().default(0),
      digerIhracatMinor: z.int().default(0),
      yatirimKullanimMinor: z.int(),
      digerKullanimMinor: z.int(),
      yatirimDefterFarkiMinor: z.int(),
      digerDefterFarkiMinor: z.int(),
      yananMinor: z.int(),
      kullanilamayanMinor: z.int(),
      kalanMinor: optionalInt,
    }),
  ),
});

/**
 * This schema both types what goes to the window and checks what comes back from storage. A new
 * required field would make `storedSonuc` return null for results saved without it, so give such a
 * field a default or make it optional.
 */
export const vergiSonucSchema = z.object({
  arac: z.enum(VERGI_ARACLARI),
  asOf: z.string(),
  durum: z.enum(['eksik', 'hesaplandi']),
  ozet: z.string(),
  kalemler: z.array(kalemSchema),
  tablolar: z.array(tabloSchema),
  adimlar: texts,
  uyarilar: texts,
  parametreler: z.array(parameterUseSchema.extend({ source: z.literal('baslangic').optional() })),
  eksikParametreler: z.array(z.object({ code: z.string(), label: z.string(), note: z.string() })),
  dogrulanmali: z.boolean(),
  bilgiler: z.record(z.string(), z.union([z.string(), z.number(), z.boolean(), z.null()])),
  sorumlulukNotu: z.string(),
  binekOto: binekEkSchema.optional(),
  indirimliKv: indirimliKvEkSchema.optional(),
  /** Absent where nothing is proposed. */
  journal: z.array(journalEntryProposalSchema).optional(),
});
export type VergiSonucDto = z.output<typeof vergiSonucSchema>;

/** A result with whatever its tool adds. */
export type EkliSonuc = VergiSonuc & { binekOto?: BinekEki; indirimliKv?: IndirimliKvEki };

/** A figure over hundreds of rows names the first of them and counts the rest. */
const MOST_SOURCES = 60;

/**
 * Replaces an item's figure with its wire form and caps its sources; the other fields pass through
 * unchanged.
 */
function kalemDto({ figure, ...kalem }: VergiKalemi): VergiKalemiDto {
  // Sources with the same kind, id and date count as one. The map keeps the place of the first but
  // the content of the last, so labels that differ under one key are reduced to the last label.
  const distinct = [
    ...new Map(
      figure.sources.map((source) => [`${source.kind} ${source.id} ${source.date}`, source]),
    ).values(),
  ];
  // Counted after merging: 75 distinct sources leave 15 over, while exactly 60 leave none and add
  // no closing entry.
  const more = distinct.length - MOST_SOURCES;
  // The closing entry comes on top of the cap, so a long list ends up with 61 entries. Its fixed
  // id doesn't point to a real source.
  const rest = more > 0 ? [{ kind: 'hesap', id: 'diger-kaynaklar', label: `… ve ${more} kaynak daha` }] : [];
  return {
    ...kalem,
    figure: toFigureDto({ ...figure, sources: [...distinct.slice(0, MOST_SOURCES), ...rest] }),
  };
}

/**
 * Only the items in `ozet` and in the sale hold figures that need converting. A vehicle without a
 * sale keeps its null.
 */
export const binekEkDto = (ek: BinekEki): BinekEkDto => ({
  ...ek,
  araclar: ek.araclar.map(({ ozet, satis, ...arac }) => ({
    ...arac,
    ozet: ozet.map(kalemDto),
    satis: satis && { ...satis, kalemler: satis.kalemler.map(kalemDto) },
  })),
});

/**
 * `binekOto` is taken out first so that its unconverted form can't slip in with the spread;
 * `indirimliKv` needs no conversion and travels with the rest. The shape is checked by the types
 * alone, not parsed at run time. An empty journal leaves the key out altogether.
 */
export const toSonucDto = (
  { binekOto, ...sonuc }: EkliSonuc,
  journal: JournalEntryProposal[] = [],
): VergiSonucDto => ({
  ...sonuc,
  kalemler: sonuc.kalemler.map(kalemDto),
  sorumlulukNotu: VERGI_SORUMLULUK_NOTU,
  ...(binekOto && { binekOto: binekEkDto(binekOto) }),
  ...(journal.length > 0 && { journal }),
});

/** None when what was saved no longer has the form of a result. */
export const storedSonuc = (json: string): VergiSonucDto | null =>
  vergiSonucSchema.safeParse(parseJson(json)).data ?? null;
