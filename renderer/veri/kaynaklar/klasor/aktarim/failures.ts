// Why a firm-year failed, in words that say what to do. A server's own text is shown without paths and numbers.
import { z } from 'zod';
import { foldChars } from '#shared/text/folding.ts';

/**
 * Parts a message in two: the text before it decides the cause, the text after it is shown as the
 * detail.
 */
const AYRINTI_ISARETI = 'Teknik ayrıntı:';
/**
 * Upper limit of the shown detail in characters, the closing ellipsis included.
 */
const TEKNIK_AYRINTI_EN_COK = 400;
/** Sentences of the program's own, which the cause already says in full. */
const KENDI_ILETISI = /^(Mizan üretilmedi|Mali dönem|SQL Server Express LocalDB bu bilgisayarda)/;
const GENERIC = 'İşlem tamamlanamadı.';

/**
 * The first pattern that matches wins, so the order counts: the last entry has broad words such as
 * "kopya" and "acilamad" and would take messages meant for the entries above it if it stood
 * earlier. Patterns are written in lower case without Turkish letters, because they are tested on
 * folded text. The s flag lets a pattern reach over a line break, as in "Başlatılamadı:\nLocalDB".
 */
const CAUSES: readonly [RegExp, string][] = [
  [
    /no named pipe instance|named pipes? provider|could not open a connection to sql server|^(?=.*localdb).*(baslatilamadi|calismiyordu|olusturulamadi)/s,
    'Veri motoru (LocalDB) çalışmıyor ya da başlatılamadı. Ne yapmalı: biraz bekleyip bu firma-yılı “Seçilenleri yeniden dene” ile yeniden deneyin; sürerse bilgisayarı yeniden başlatın.',
  ],
  [
    /cannot open database|unable to open the physical file|could not open new database/,
    'Veri dosyasındaki veri tabanı açılamadı. Ne yapmalı: muhasebe programını kapatıp yeniden deneyin ya da bu yılı programdan alınan yedekle ekleyin.',
  ],
  [
    /cannot open backup device|yedek aygit/,
    'Yedek dosyası veri motoru tarafından açılamadı (dosya taşınmış, silinmiş ya da erişim izni yok olabilir). Ne yapmalı: yedek klasörünün yerinde olduğunu doğrulayıp bu firma-yılı “Seçilenleri yeniden dene” ile yeniden deneyin.',
  ],
  [
    /^(?=.*localdb).*kurulu degil/s,
    'SQL Server Express LocalDB bu bilgisayarda kurulu değil; veri dosyası okunamadı.',
  ],
  [
    /mizan uretilmedi|fis satiri/,
    'Veri dosyasında muhasebe fişi (yevmiye) bulunamadı: dosya boş ya da işletme / serbest meslek defteri olabilir; mizan çıkarılamadı.',
  ],
  [/^(?=.*mali donem).*yok/s, 'Bu yıla uyan dönem bulunamadı; mizan alınamadı.'],
  [
    /bozuk|geri yukle|kopya|attach|desteklen|acilamad/,
    'Veri dosyası açılamadı (bozuk, kullanımda ya da desteklenmeyen sürüm olabilir).',
  ],
];

/**
 * Folding serves the match alone; the sentence comes from the table unchanged.
 */
const hataNedeniOf = (message: string) =>
  CAUSES.find(([pattern]) => pattern.test(foldChars(message)))?.[1] ?? GENERIC;

/**
 * Masks before it shortens, so the cut can't leave half a path or number that no longer fits its
 * pattern. A path ends at white space or a quote, which keeps the quote that closes it in the
 * text.
 */
function teknikAyrinti(raw: string): string {
  const text = raw
    .replace(/[a-z]:[\\/][^\s'"]*|\\\\[^\s'"]*/gi, '<yol>')
    .replace(/[^\s@]+@[^\s@]+/g, '<e-posta>')
    .replace(/\b\d{9,}\b/g, '<sayı>')
    .replace(/\s+/g, ' ')
    .trim();
  // A longer text keeps 399 characters and gets the ellipsis as its 400th.
  return text.length > TEKNIK_AYRINTI_EN_COK ? `${text.slice(0, TEKNIK_AYRINTI_EN_COK - 1)}…` : text;
}

/**
 * Without the marker the whole raw text serves both as the body to judge and as the detail. With
 * no known cause the masked detail stands alone, and GENERIC is left for when that too is empty.
 */
export function hataMetniOlustur(raw: string): string {
  const [body = '', ...details] = raw.split(AYRINTI_ISARETI);
  const neden = hataNedeniOf(body.trim());
  const ayrinti = teknikAyrinti(details.length ? details.join(' ') : raw);
  if (neden === GENERIC) return ayrinti || GENERIC;
  // The detail is dropped when it would say the cause twice: the raw text has no marker and begins
  // with one of the program's own sentences.
  return !ayrinti || (!details.length && KENDI_ILETISI.test(raw.trim()))
    ? neden
    : `${neden} Teknik ayrıntı: ${ayrinti}`;
}

/**
 * Asks for no more than the path to the reasons, so other fields of the error don't matter.
 */
const refusalSchema = z.object({ details: z.object({ reasons: z.array(z.unknown()) }) });

/** The first reason of a refused analysis stands in its message. */
export function analizHataAyrintisi(error: unknown): string {
  // An error of another shape makes safeParse give no data, which ends here as an empty list
  // instead of a throw.
  const reasons = refusalSchema.safeParse(error).data?.details.reasons ?? [];
  // Non-strings go first, then the first string is passed over and at most two are kept: of a, b,
  // c, d it gives b and c.
  const further = reasons.filter((reason) => typeof reason === 'string').slice(1, 3);
  return further.length ? ` Ayrıntı: ${further.join(' ')}` : '';
}
