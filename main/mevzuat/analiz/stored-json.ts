// What analyses and cards keep as JSON. A column that can't be read counts as empty.
import { z } from 'zod';
import { farkParcasiSchema } from '#shared/contracts/mevzuat/kart.ts';
import type { GazeteBolumu } from '#shared/mevzuat/gazete/belge-kartlari.ts';
import type { Hedef } from '#shared/mevzuat/gazete/hukum/hedef.ts';
import type { Konum } from '#shared/mevzuat/gazete/kart/konum.ts';
import { parseJson } from '#shared/wire/parse-json.ts';

/**
 * A missing column turns into the JSON text null. A value that does not fit the schema gives null
 * instead of throwing, and it fails as a whole: one number in a list of strings loses the entire
 * list.
 */
const read = <Schema extends z.ZodType>(schema: Schema, text: string | null): z.output<Schema> | null =>
  schema.safeParse(parseJson(text ?? 'null')).data ?? null;

const textsSchema = z.array(z.string());
export const okuMetinler = (text: string | null): string[] => read(textsSchema, text) ?? [];

const diffSchema = z.array(farkParcasiSchema);
export const okuFark = (text: string | null) => read(diffSchema, text) ?? [];

/**
 * An absent key and an explicit null both read as null, while a value of another type fails the
 * object around it.
 */
const nullable = z.string().nullable().default(null);

const targetSchema: z.ZodType<Hedef> = z.object({
  tur: z.enum(['kanun', 'khk', 'cbk', 'yonetmelik', 'teblig', 'tuzuk', 'diger']),
  no: nullable,
  ad: nullable,
  tarih: nullable,
  rgTarihi: nullable,
  rgSayisi: nullable,
});
export const okuHedef = (text: string | null): Hedef | null => read(targetSchema, text);

const placeSchema: z.ZodType<Konum> = z.object({
  etiket: z.string(),
  maddeTuru: z.enum(['madde', 'ek', 'gecici', 'ek_gecici', 'mukerrer', 'ekli', 'metin']).nullable(),
  maddeNo: nullable,
  anahtar: nullable,
  fikra: nullable,
  fikraNo: z.number().nullable(),
  bentler: textsSchema,
  parca: nullable,
});
export const okuKonum = (text: string | null): Konum | null => read(placeSchema, text);

/**
 * `karakter` falls back to 0 when absent, so such a section still reads. A missing `sira` or `tur`
 * has no fallback and empties the whole list.
 */
const sectionsSchema = z.array(
  z.object({
    sira: z.number(),
    tur: z.string(),
    baslik: z.string(),
    kurum: nullable,
    degistirenMi: z.boolean(),
    kartSayisi: z.number(),
    elleSayisi: z.number(),
    karakter: z.number().default(0),
    kanunNo: nullable,
    not: nullable,
  }),
);
export type SakliBolum = z.output<typeof sectionsSchema>[number];
export const okuBolumler = (text: string | null): SakliBolum[] => read(sectionsSchema, text) ?? [];
/**
 * Nothing is checked on writing; keys that sectionsSchema does not name are dropped when
 * okuBolumler reads the text.
 */
export const bolumlerJsonu = (sections: readonly (SakliBolum | GazeteBolumu)[]): string =>
  JSON.stringify(sections);

const fileSchema = z.object({ dosyaAdi: z.string(), yol: z.string(), sha256: z.string() });
export type SecilenPdf = z.output<typeof fileSchema>;

/** What an analysis was started with. */
const inputSchema = z.object({
  pdf: fileSchema.optional().catch(undefined),
  url: z.string().optional().catch(undefined),
});
export type AnalizGirdisi = z.output<typeof inputSchema>;
/**
 * Each field catches its own failure, so a damaged `pdf` still leaves `url` readable. Other stored
 * keys, such as `kaynak`, are stripped.
 */
export const okuGirdi = (text: string): AnalizGirdisi => read(inputSchema, text) ?? {};
