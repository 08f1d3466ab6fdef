/** "Arşive alır" once it has been done. The longer turn of phrase is looked up first. */
const DONE: Readonly<Record<string, string>> = {
  'analiz eder': 'Analiz edildi',
  'kabul eder': 'Kabul edildi',
  'iptal eder': 'İptal edildi',
  'arşive alır': 'Arşive alındı',
  'pasife alır': 'Pasife alındı',
  'sıraya alır': 'Sıraya alındı',
  'kuyruğa alır': 'Kuyruğa alındı',
  'geri alır': 'Geri alındı',
  'yarına alır': 'Yarına alındı',
  'izlemeye alır': 'İzlemeye alındı',
  'kopya alır': 'Kopyası alındı',
  'yedek alır': 'Yedek alındı',
  'arşivden çıkarır': 'Arşivden çıkarıldı',
  'yeniden açar': 'Yeniden açıldı',
  'yeniden etkinleştirir': 'Yeniden etkinleştirildi',
  'yeniden kurar': 'Yenilendi',
  'yeniden gösterir': 'Yeniden gösterildi',
  'oturum açar': 'Oturum açıldı',
  'oturumu kapatır': 'Oturum kapatıldı',
  'oturumunu kapatır': 'Oturum kapatıldı',
  'görev açar': 'Görev açıldı',
  'geri yükler': 'Geri yüklendi',
  'son verir': 'Son verildi',
  'parola verir': 'Yeni parola verildi',
  'numarası verir': 'Düzeltildi',
  'göreve dönüştürür': 'Göreve dönüştürüldü',
  'görülmüş sayar': 'Görüldü',
  'yerine koyar': 'Geri yüklendi',
  'eşiği koyar': 'Eklendi',
  'çözüldü olarak kapatır': 'Çözüldü',
  'depoya yazar': 'Depoya yazıldı',
  'dosyasına yazar': 'Dosyaya yazıldı',
  'olarak yazar': 'Dosyaya yazıldı',
  'yere kaydeder': 'Dosyaya yazıldı',
  'dosyaya kaydeder': 'Dosyaya yazıldı',
  'dosyası olarak kaydeder': 'Dosyaya yazıldı',
  'betiğini panoya kopyalar': 'Dışa aktarıldı',
  'dışa aktarır': 'Dışa aktarıldı',
  'hesabıyla gönderir': 'Paylaşıldı',
  aktarır: 'Aktarıldı',
  arar: 'Arandı',
  arşivler: 'Arşive alındı',
  atfeder: 'Kaydedildi',
  ayırır: 'Ayrıldı',
  açar: 'Eklendi',
  bakar: 'Denetlendi',
  başlatır: 'Başlatıldı',
  bağlanır: 'Denendi',
  bağlar: 'Bağlandı',
  belirler: 'Belirlendi',
  birleştirir: 'Birleştirildi',
  bırakır: 'Bırakıldı',
  değerlendirir: 'Değerlendirildi',
  değiştirir: 'Değiştirildi',
  dener: 'Denendi',
  denetler: 'Denetlendi',
  dondurur: 'Donduruldu',
  doğrulatır: 'Doğrulandı',
  duraklatır: 'Duraklatıldı',
  durdurur: 'Durduruldu',
  döndürür: 'Geri alındı',
  düzeltir: 'Düzeltildi',
  düzenler: 'Düzeltildi',
  ekler: 'Eklendi',
  etkinleştirir: 'Etkinleştirildi',
  eşler: 'Eşleştirildi',
  eşleştirir: 'Eşleştirildi',
  girer: 'Eklendi',
  gizler: 'Gizlendi',
  gönderir: 'Gönderildi',
  günceller: 'Düzeltildi',
  hatırlar: 'Hatırlandı',
  hazırlar: 'Hazırlandı',
  indirir: 'İndirildi',
  ister: 'İstendi',
  işaretler: 'İşaretlendi',
  işler: 'Sonucu işlendi',
  kaldırır: 'Kaldırıldı',
  kapatır: 'Kapatıldı',
  karşılaştırır: 'Karşılaştırıldı',
  kaydeder: 'Kaydedildi',
  kesinleştirir: 'Kesinleştirildi',
  kopyalar: 'Kopyalandı',
  küçültür: 'Kaydedildi',
  listeler: 'Listelendi',
  okur: 'Okundu',
  oluşturur: 'Oluşturuldu',
  onaylar: 'Onaylandı',
  reddeder: 'Reddedildi',
  sabitler: 'Sabitlendi',
  saklar: 'Kaydedildi',
  sayar: 'Sayıldı',
  seçtirir: 'Yüklendi',
  siler: 'Silindi',
  sonuçlandırır: 'Sonuçlandırıldı',
  sürdürür: 'Sürdürüldü',
  sıfırlar: 'Sıfırlandı',
  tamamlar: 'Tamamlandı',
  toplar: 'Kaydedildi',
  uygular: 'Uygulandı',
  yapar: 'Değiştirildi',
  yazar: 'Kaydedildi',
  yeniler: 'Yenilendi',
  yükler: 'Yüklendi',
  çalıştırır: 'Çalıştırıldı',
  çıkarır: 'Çıkarıldı',
  önerir: 'Okundu',
  önizler: 'İndirildi',
  üretir: 'Üretildi',
};

/** The record's new status says it more exactly than an operation that sets several. */
const BY_STATUS: Readonly<Record<string, string>> = {
  arsiv: 'Arşive alındı',
  pasif: 'Pasife alındı',
  kapali: 'Kapatıldı',
  iptal: 'İptal edildi',
  onaylandi: 'Onaylandı',
  reddedildi: 'Reddedildi',
  tamamlandi: 'Tamamlandı',
};

/** What a record comes back from. */
const CLOSED = ['arsiv', 'pasif', 'kapali', 'iptal'];

/**
 * These lists hold values of DONE, not its keys: a value reworded there has to be reworded here
 * too, or doneText stops recognising it.
 */
const ADDED = ['Eklendi', 'Kaydedildi', 'Oluşturuldu'];
const CORRECTED = ['Düzeltildi', 'Değiştirildi'];
/** What leaves the record as it is, whichever way is taken. */
const HANDED_OUT = ['Paylaşıldı', 'Dışa aktarıldı', 'İndirildi'];

/**
 * What firstDeed found: text is the done form from DONE, rest is in lower case and may be empty.
 */
interface Deed {
  text: string;
  /** The words behind it. */
  rest: string;
}

/**
 * Finds the earliest known phrase by taking each word in turn as the phrase's last. Gives null
 * when DONE knows none of them.
 */
function firstDeed(clause: string): Deed | null {
  // Turkish rules are needed for the keys to match: "İptal" becomes "iptal" and "I" becomes "ı",
  // which the default lowering doesn't give.
  const words = clause.toLocaleLowerCase('tr').split(' ');
  for (const index of words.keys())
    for (const length of [3, 2, 1]) {
      // Three words are tried before two and one, so "yeniden açar" gives "Yeniden açıldı" and not
      // the "Eklendi" of "açar" alone. The length test keeps the slice from starting at a negative
      // index, which would count from the end. A comma after the phrase is dropped, so "ekler,"
      // still matches.
      const text =
        index + 1 >= length &&
        DONE[
          words
            .slice(index + 1 - length, index + 1)
            .join(' ')
            .replace(/,$/, '')
        ];
      if (text) return { text, rest: words.slice(index + 1).join(' ') };
    }
  return null;
}

export interface RecordChange {
  /** The record was there before. */
  existed: boolean;
  /** Its status, when that changed. */
  status: { from: string; to: string } | null;
}

function statusText({ from, to }: { from: string; to: string }): string | undefined {
  // Leaving a closed status outranks the new one: "iptal" to "onaylandi" is "Yeniden
  // etkinleştirildi". Between two closed ones the new status speaks: "arsiv" to "pasif" is "Pasife
  // alındı". A status that neither rule covers gives undefined, and the verbs decide.
  return CLOSED.includes(from) && !CLOSED.includes(to) ? 'Yeniden etkinleştirildi' : BY_STATUS[to];
}

/** The sentence on what an operation does, told as done: "Müşteriyi ekler ya da düzeltir" is "Eklendi". */
export function doneText(sentence: string, { existed, status }: RecordChange): string | null {
  const first = firstDeed(sentence);
  // This comes before the status, so a sentence without a known verb gives null even when the
  // status changed; the caller then shows its general label.
  if (!first) return null;
  const byStatus = status && statusText(status);
  if (byStatus) return byStatus;
  const { text, rest } = first;
  // Looks for an alternative behind the first verb. For "Müşteriyi ekler ya da düzeltir" the rest
  // is "ya da düzeltir" and other is "düzeltir", which makes second "Düzeltildi".
  const other = /(?:^| )(?:ya da|veya) (.*)/.exec(rest)?.[1];
  const second = other === undefined ? null : firstDeed(other);
  // Saving means adding, alone or with correcting as the alternative. Which of the two took place
  // is told by whether the record existed, so even a plain "ekler" on an existing record reads
  // "Düzeltildi".
  const isSaving = ADDED.includes(text) && (!second || CORRECTED.includes(second.text));
  if (isSaving) return existed ? 'Düzeltildi' : text;
  if (!second || HANDED_OUT.includes(text)) return text;
  // Two different ways are left, and nothing tells which was taken: "onaylar ya da reddeder" reads
  // "Değiştirildi", or "Durumu değiştirildi" when the status moved to one without a text of its
  // own.
  return status ? 'Durumu değiştirildi' : 'Değiştirildi';
}
