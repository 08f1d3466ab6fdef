/*
 * Reads the text of a sector data file into typed sets, or refuses it with a message that names
 * the faulty places. Reading goes from JSON to the file's outer shape, then set by set and metric
 * by metric, and last to the rules that span fields. All stages report through one note function,
 * which collects findings and throws at the third, so a badly broken file is not read to its end.
 */
import { z } from 'zod';
import { isoDateSchema, orNone, yilSchema } from '../../contracts/fields.ts';
import { SECTOR_SCALES } from '../../sirket/companies/company-types.ts';
import '../../contracts/field-messages.ts';
import { refusal } from '../../errors/zv-error.ts';
import { parseFileJson } from '../../wire/file-json.ts';
import { checkSectorData } from './data-file-rule.ts';
import { NACE_LEVELS } from './dataset.ts';

/**
 * Numbers travel as text, which keeps digits that a floating-point number would lose. "1.35" and
 * "-0.05" pass; "1,35" and ".5" do not.
 */
const statistic = orNone(
  z.string().regex(/^-?\d{1,15}(\.\d{1,30})?$/, 'Sayı noktalı ondalık metin olmalıdır (ör. "1.35").'),
);

const statsSchema = z.object({
  altCeyrek: statistic,
  medyan: statistic,
  ustCeyrek: statistic,
  toplam: statistic,
});

/** By the metric's code. Percentages are fractions. */
export const sectorMetricsSchema = z.record(z.string(), statsSchema);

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

/** A set before its statistics are read. */
const setSchema = z.object({
  nace: z.string().regex(/^([A-U]|\d{2})$/, 'NACE kodu kısım harfi (A–U) ya da iki haneli bölüm olmalıdır.'),
  duzey: z.enum(NACE_LEVELS),
  ad: name,
  yil: yilSchema,
  olcek: z.enum(SECTOR_SCALES),
  firmaSayisi: orNone(z.int().min(0)),
  oranlar: z.record(z.string(), z.unknown()),
});

/** The file before its sets are read. */
const fileSchema = z.object({
  bicim: z.literal('zv-sektor-verisi'),
  surum: z.literal(1),
  aciklama: z.string(),
  kaynak: sourceSchema,
  setler: z.array(z.unknown()),
});

/**
 * The set schema leaves the statistics unknown, so their type is put in here from the schema that
 * readSet applies to them one by one.
 */
export type SectorFileSet = Omit<z.output<typeof setSchema>, 'oranlar'> & {
  oranlar: z.output<typeof sectorMetricsSchema>;
};
export type SectorFile = Omit<z.output<typeof fileSchema>, 'setler'> & { setler: SectorFileSet[] };

const FINDINGS_TOLD = 3;

/** Takes what is wrong at a place of the file. */
type NoteFinding = (path: readonly PropertyKey[], message: string) => void;

function jsonOf(text: string): unknown {
  const json = parseFileJson(text);
  if (json === null)
    throw refusal(
      'Seçilen dosya JSON biçiminde değil; sektör verisi biçiminde hazırlanmış bir .json dosyası seçin.',
    );
  return json;
}

/**
 * Only builds the error; the caller has to throw it.
 */
const refuseFindings = (told: readonly string[]) =>
  refusal(`Sektör veri seti dosyası şemaya uymuyor (${told.join('; ')}). Dosyayı düzeltip yeniden yükleyin.`);

/**
 * Issue paths are relative to the value read, so the place of that value is put in front: a bad
 * yil in the third set is told as "setler.2.yil". On failure the result is undefined and the
 * findings have been noted.
 */
function read<S extends z.ZodType>(
  schema: S,
  value: unknown,
  path: readonly PropertyKey[],
  note: NoteFinding,
): z.output<S> | undefined {
  const { data, error } = schema.safeParse(value);
  for (const issue of error?.issues ?? []) note([...path, ...issue.path], issue.message);
  return data;
}

/**
 * Gives an array of one or none for flatMap. A metric that fails is dropped while its set is kept,
 * but its finding is noted, so the file is refused all the same.
 */
function readSet(value: unknown, index: number, note: NoteFinding): SectorFileSet[] {
  const path = ['setler', index];
  const set = read(setSchema, value, path, note);
  if (!set) return [];
  const stats = Object.entries(set.oranlar).flatMap(([code, one]) => {
    const found = read(statsSchema, one, [...path, 'oranlar', code], note);
    return found ? [[code, found] as const] : [];
  });
  return [{ ...set, oranlar: Object.fromEntries(stats) }];
}

/** A sector file that holds at least one set and nothing that is wrong. */
export function parseSectorFile(text: string): SectorFile {
  const told: string[] = [];
  // The last finding that is told ends the reading: a wrong file may hold millions.
  const note: NoteFinding = (path, message) => {
    told.push(`${path.join('.') || 'dosya'}: ${message}`);
    if (told.length === FINDINGS_TOLD) throw refuseFindings(told);
  };
  const json = jsonOf(text);
  const file = read(fileSchema, json, [], note);
  // The sets are picked apart from the rest, so a fault in the header does not hide faults in the
  // sets. If setler is no array, there is nothing to go through.
  const sets = fileSchema.pick({ setler: true }).safeParse(json).data?.setler ?? [];
  const setler = sets.flatMap((set, index) => readSet(set, index, note));
  // One or two findings end here, since note throws only at the third. The rules below therefore
  // see only data of the right shape.
  if (!file || told.length) throw refuseFindings(told);
  const data = { ...file, setler };
  // The rules expect a refinement context; this small one passes their issues to note, so the same
  // limit holds.
  checkSectorData(data, {
    value: data,
    issues: [],
    addIssue: (issue) => typeof issue === 'object' && note(issue.path ?? [], issue.message ?? ''),
  });
  if (told.length) throw refuseFindings(told);
  // An empty file marked yuklenmedi keeps all the rules, yet has nothing to load.
  if (!setler.length)
    throw refusal('Seçilen dosyada sektör seti yok; dosyaya en az bir set ekleyip yeniden yükleyin.');
  return data;
}
