import type { BookType } from '../sirket/companies/book-types.ts';
import { BOOK_TYPE_DEFS } from './defter/book-type-defs.ts';

const list = new Intl.ListFormat('tr');

/** Why a period shows no analysis; the labels are those of the company's periods that have one. */
export function calistirmaYokNedeni(labels: readonly string[]): string {
  const where = labels.length
    ? `${list.format(labels)} ${labels.length > 1 ? 'dönemlerinde' : 'döneminde'} var`
    : 'şirketin hiçbir döneminde analiz bulunmuyor';
  return `Bu dönem için analiz yok; ${where}. Analizi başlatmak için Veri > Belge yükle’de bu döneme mizan yükleyin ya da kaynaktan aktarın.`;
}

/** A run that was asked for by its id can't be shown. */
export const CALISTIRMA_BULUNAMADI_NEDENI =
  'Seçilen analiz bulunamadı, tamamlanmadı ya da başka bir şirkete ait. Analizi olan bir dönem seçin.';

export const SIRKET_ANALIZ_YOK_NEDENI =
  'Bu şirketin tamamlanmış analizi yok. Analizi başlatmak için Veri > Belge yükle’de bir döneme mizan yükleyin ya da kaynaktan aktarın.';

/** Without a trial balance there is nothing to upload: the summary of its book stands in the analysis's place. */
export function tekTarafliDefterNedeni(bookType: BookType): string {
  const { sentence, statement } = BOOK_TYPE_DEFS[bookType];
  return `${sentence} Mizanı, dolayısıyla mizana dayanan analizi yoktur. ${statement} Özet, Analiz > Defter > Defter Özeti ekranındadır.`;
}
