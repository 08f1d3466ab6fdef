const list = new Intl.ListFormat('tr');

/** Why a period shows no analysis; the labels are those of the company's periods that have one. */
export function calistirmaYokNedeni(labels: readonly string[]): string {
  const where = labels.length
    ? `${list.format(labels)} ${labels.length > 1 ? 'dönemlerinde' : 'döneminde'} var`
    : 'şirketin hiçbir döneminde analiz bulunmuyor';
  return `Bu dönem için analiz yok; ${where}. Analizi başlatmak için Veri > Belge yükle’de bu döneme mizan yükleyin ya da kaynaktan aktarın.`;
}
