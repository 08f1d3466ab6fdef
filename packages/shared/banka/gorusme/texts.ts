/*
 * Holds the fixed Turkish wording of the bank file and puts two of its results, a stress outcome
 * and the qualitative rating, into words. Both functions also have a text for a result that is
 * missing.
 */
import type { BankFile } from '../../contracts/banka/gorusme.ts';
import { EMPTY_VALUE } from '../../text/display.ts';

export const BANK_FILE_TITLE = 'Banka Görüşme Dosyası';

export const BANK_FILE_DISCLAIMER = 'Bu değerlendirme resmî bir derecelendirme değildir.';
export const BANK_FILE_DISCLAIMER_DETAIL =
  'Dosya, şirketin kayıtlarından ve mizan analizinden görüşmeye hazırlık için derlenir. Hazırlık skoru programın kendi ölçütüdür; skor modelleri başka ülkelerin şirketleri üzerinde geliştirilmiştir. Bankalar kendi yöntemleriyle farklı sonuca varabilir.';

/** A company that is already past a threshold crosses none. */
const unbreached = (critical: readonly string[]): string =>
  critical.length ? `Yeni eşik aşılmıyor; zaten kritik bantta: ${critical.join(', ')}.` : 'Eşik aşılmıyor.';

/**
 * `missing` outranks the rest, and `absent` only chooses the word before it. Otherwise the breach
 * note, or the sentence of unbreached when that is null, comes first and `skipped` follows; the
 * filter drops an empty one.
 */
export const stressText = ({
  breachNote,
  missing,
  absent,
  skipped,
  critical,
}: BankFile['stress']['outcomes'][number]): string =>
  missing
    ? `${absent ? 'Uygulanmaz' : 'Hesaplanamadı'}: ${missing}`
    : [breachNote ?? unbreached(critical), skipped].filter(Boolean).join(' ');

export const qualitativeText = (rating: BankFile['qualitative']): string =>
  rating
    ? `${rating.score ?? EMPTY_VALUE} / ${rating.maxTotal} puan; ${rating.answered} / ${rating.total} soru cevaplandı.`
    : 'Bu dönem için nitel değerlendirme kaydedilmemiş.';
