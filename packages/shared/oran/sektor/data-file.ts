import { z } from 'zod';
import { isoDateSchema, orNone, yilSchema } from '../../contracts/fields.ts';
import { SECTOR_SCALES } from '../../sirket/companies/company-types.ts';
import '../../contracts/field-messages.ts';
import { ZvError } from '../../errors/zv-error.ts';
import { checkSectorData } from './data-file-rule.ts';
import { NACE_LEVELS } from './dataset.ts';

const statistic = orNone(
  z.string().regex(/^-?\d{1,15}(\.\d{1,30})?$/, 'Sayı noktalı ondalık metin olmalıdır (ör. "1.35").'),
);

/** By the metric's code. Percentages are fractions. */
export const sectorMetricsSchema = z.record(
  z.string(),
  z.object({ altCeyrek: statistic, medyan: statistic, ustCeyrek: statistic, toplam: statistic }),
);

const name = z.string().trim().min(1).max(300);

const sourceSchema = z.object({
  ad: name,
  yayinci: z.string(),
  yil: yilSchema.nullish(),
  yayinTarihi: orNone(isoDateSchema),
  /** The primary file from which the numbers were taken; a file without sets has none. */
  dosyaAdi: z
    .string()
    .trim()
    .max(300)
    .nullish()
    .transform((text) => text ?? ''),
  dosyaSha256: orNone(z.hash('sha256', { error: 'SHA-256 özeti 64 onaltılık karakter olmalıdır.' })),
  erisimTarihi: z
    .literal('')
    .or(isoDateSchema)
    .nullish()
    .transform((date) => date ?? ''),
  adres: z.string().nullish(),
  durum: z.enum(['yuklenmedi', 'yuklendi']),
  not: z.string(),
});

const setSchema = z.object({
  nace: z.string().regex(/^([A-U]|\d{2})$/, 'NACE kodu kısım harfi (A–U) ya da iki haneli bölüm olmalıdır.'),
  duzey: z.enum(NACE_LEVELS),
  ad: name,
  yil: yilSchema,
  olcek: z.enum(SECTOR_SCALES),
  firmaSayisi: orNone(z.int().min(0)),
  oranlar: sectorMetricsSchema,
});

export const sektorVeriDosyasiSchema = z
  .object({
    bicim: z.literal('zv-sektor-verisi'),
    surum: z.literal(1),
    aciklama: z.string(),
    kaynak: sourceSchema,
    setler: z.array(setSchema),
  })
  .superRefine(checkSectorData, { when: ({ issues }) => !issues.length });

export type SectorFile = z.output<typeof sektorVeriDosyasiSchema>;
export type SectorFileSet = SectorFile['setler'][number];

const FINDINGS_TOLD = 3;

const refuse = (message: string) => new ZvError('DOGRULAMA', message);

function jsonOf(text: string): unknown {
  try {
    return JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch {
    throw refuse(
      'Seçilen dosya JSON biçiminde değil; sektör verisi biçiminde hazırlanmış bir .json dosyası seçin.',
    );
  }
}

/** A sector file that holds at least one set and nothing that is wrong. */
export function parseSectorFile(text: string): SectorFile {
  const { data, error } = sektorVeriDosyasiSchema.safeParse(jsonOf(text));
  if (error) {
    const findings = error.issues
      .slice(0, FINDINGS_TOLD)
      .map(({ path, message }) => `${path.join('.') || 'dosya'}: ${message}`);
    throw refuse(
      `Sektör veri seti dosyası şemaya uymuyor (${findings.join('; ')}). Dosyayı düzeltip yeniden yükleyin.`,
    );
  }
  if (!data.setler.length)
    throw refuse('Seçilen dosyada sektör seti yok; dosyaya en az bir set ekleyip yeniden yükleyin.');
  return data;
}
