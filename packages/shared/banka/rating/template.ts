// The file that holds a bank's rating schedule. The program has no weights, bounds or points of its own.
import { z } from 'zod';
import { ZvError } from '../../errors/zv-error.ts';
import { readDecimal } from '../../text/display.ts';
import { parseFileJson } from '../../wire/file-json.ts';

/**
 * One list feeds the type, the labels and the schema's check, so a new unit added here won't
 * compile until it has a label below.
 */
export const RATING_BIRIMLERI = ['kat', 'yuzde', 'gun', 'tl', 'adet', 'yil'] as const;
export type RatingBirimi = (typeof RATING_BIRIMLERI)[number];
export const RATING_BIRIM_ETIKETLERI: Readonly<Record<RatingBirimi, string>> = {
  kat: 'kat',
  yuzde: '%',
  gun: 'gün',
  tl: 'TL',
  adet: 'adet',
  yil: 'yıl',
};

/**
 * Trims before it measures, so text made of spaces counts as empty and is refused, and the parsed
 * value has no outer spaces.
 */
const text = (most = 200) =>
  z
    .string('metin olarak yazılmalıdır.')
    .trim()
    .min(1, 'boş olamaz.')
    .max(most, `en fazla ${most} karakter olabilir.`);

const NUMBER = 'sayı olarak yazılmalıdır (örneğin 1.5).';
/** A JSON number or its text; kept as text, so that it stays exact. */
const decimal = z
  .union([z.number(), z.string()], NUMBER)
  .transform(String)
  .refine((value) => readDecimal(value) !== null, NUMBER);

const list = <Item extends z.ZodType>(item: Item, most: number) =>
  z.array(item, 'liste olarak yazılmalıdır.').max(most, `en fazla ${most} öğe içerebilir.`);

/**
 * A code is required when `tur` is "oran" and optional when it is "elle". The issue is put on
 * `kod`, so that the message of `parseSablon` points to that field.
 */
const sourceSchema = z
  .object({
    tur: z.enum(['oran', 'elle'], '"oran" ya da "elle" olmalıdır.'),
    kod: text(60).optional(),
    birim: z.enum(RATING_BIRIMLERI, `şunlardan biri olmalıdır: ${RATING_BIRIMLERI.join(', ')}.`),
  })
  .refine(({ tur, kod }) => tur === 'elle' || kod, {
    path: ['kod'],
    message: 'oran kaynağında oranın kodu yazılmalıdır.',
  });

const rowSchema = z.object({
  kod: text(40),
  ad: text(),
  grup: text(80),
  tur: z.enum(['nicel', 'nitel'], '"nicel" ya da "nitel" olmalıdır.'),
  agirlik: decimal,
  kaynak: sourceSchema.optional(),
  /** Each holds its lower bound and not its upper one. */
  esikler: list(z.object({ alt: decimal.nullish(), ust: decimal.nullish(), puan: decimal }), 50).optional(),
  secenekler: list(z.object({ etiket: text(), puan: decimal }), 50).optional(),
});
/**
 * The type after parsing: a weight or point written as the number 1.5 is the text "1.5" here.
 */
export type RatingTemplateRow = z.output<typeof rowSchema>;

/**
 * Row codes are compared after trimming and with case kept, so " A1" and "A1" clash while "a1" and
 * "A1" don't. Keys that the schema doesn't name are dropped from the result.
 */
export const ratingSablonSchema = z.object(
  {
    ad: text(),
    banka: text().nullish(),
    kaynak: text(500),
    surum: z.union([z.number(), text(40)], 'metin ya da sayı olarak yazılmalıdır.').transform(String),
    satirlar: list(rowSchema, 200)
      .min(1, 'en az bir satır içermelidir.')
      .refine(
        (rows) => new Set(rows.map(({ kod }) => kod)).size === rows.length,
        'her satırın kodu farklı olmalıdır.',
      ),
    notlar: list(z.object({ etiket: text(40), minPuan: decimal }), 50).optional(),
  },
  'beklenen biçime uymuyor.',
);
export type RatingTemplate = z.output<typeof ratingSablonSchema>;

function readJson(fileText: string): unknown {
  const json = parseFileJson(fileText);
  if (json === null)
    throw new ZvError('DOGRULAMA', 'Seçilen dosya geçerli bir JSON değil; şablon dosyasını kontrol edin.');
  return json;
}

export function parseSablon(fileText: string): RatingTemplate {
  // Broken JSON throws inside `readJson`, before the schema runs; both failures reach the caller
  // as the same kind of `ZvError`.
  const { data, error } = ratingSablonSchema.safeParse(readJson(fileText));
  if (data) return data;
  const [first] = error.issues;
  // Names the place of the first issue and leaves the others unsaid. Indexes count from zero: an
  // empty code in the third row gives " (satirlar › 2 › kod)". An issue with the whole file has no
  // path and gets no place.
  const place = first?.path.length ? ` (${first.path.join(' › ')})` : '';
  throw new ZvError(
    'DOGRULAMA',
    `Şablon dosyası geçerli değil${place}: ${first?.message ?? 'beklenen biçime uymuyor.'}`,
  );
}
