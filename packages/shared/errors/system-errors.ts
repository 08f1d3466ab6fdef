/**
 * Finds the Turkish sentence for failures raised by the system, SQLite or the network. The table
 * groups codes by sentence and is flattened once, at load, into a map for lookup by code. A
 * failure is tried by its code first, then by its error name, which covers aborts and timeouts
 * without a usable code. Where neither is known the result is undefined, and the caller supplies
 * its own wording.
 */
export const ZAMAN_ASIMI_ILETISI =
  'İşlem zaman aşımına uğradı. İnternet ya da sunucu bağlantınızı denetleyip yeniden deneyin.';
export const ILETI_IPTAL = 'İşlem iptal edildi.';

/**
 * Codes that call for the same action by the user share one entry, so a sentence is written once.
 */
interface KnownError {
  kodlar: readonly string[];
  ileti: string;
}

/** What the file, socket, web-request and SQLite layers put in `code`, with the sentence a user can act on. */
export const ILETI_KODLARI: readonly KnownError[] = [
  {
    kodlar: ['ENOENT', 'ENOTDIR'],
    ileti:
      'Gereken bir dosya ya da klasör bulunamadı. Seçtiğiniz dosyanın yerini denetleyip yeniden deneyin; sorun sürerse programı yeniden kurun ya da destek isteyin.',
  },
  {
    kodlar: ['EACCES', 'EPERM'],
    ileti:
      'Dosyaya ya da klasöre erişim izni yok. Dosyanın salt okunur olmadığını ve klasör izinlerini denetleyin; gerekirse başka bir klasör seçin.',
  },
  {
    kodlar: ['EBUSY', 'ETXTBSY'],
    ileti:
      'Dosya başka bir program tarafından kullanılıyor. Dosyayı açık tutan programı (ör. Excel) kapatıp birkaç saniye sonra yeniden deneyin.',
  },
  {
    kodlar: ['EMFILE', 'ENFILE'],
    ileti: 'Çok fazla dosya açık. Programı yeniden başlatıp işlemi yeniden deneyin.',
  },
  { kodlar: ['ABORT_ERR'], ileti: ILETI_IPTAL },
  {
    kodlar: ['SQLITE_CONSTRAINT_TRIGGER'],
    ileti: 'Bu kayıt silinemez; programda kayıtlar silinmez. Kaydın durumunu değiştirin ya da arşive alın.',
  },
  {
    kodlar: ['ENOSPC'],
    ileti: 'Diskte yeterli boş yer yok. Yer açıp ya da başka bir sürücü seçip yeniden deneyin.',
  },
  {
    kodlar: ['EEXIST'],
    ileti: 'Aynı adlı bir dosya ya da klasör zaten var. Başka bir ad seçip yeniden deneyin.',
  },
  {
    kodlar: ['EISDIR'],
    ileti: 'Bir dosya beklenirken klasör seçildi. Dosyayı seçip yeniden deneyin.',
  },
  {
    kodlar: ['SQLITE_BUSY', 'SQLITE_LOCKED', 'SQLITE_BUSY_SNAPSHOT'],
    ileti:
      'Veri dosyası başka bir işlem tarafından kullanılıyor. Birkaç saniye bekleyip yeniden deneyin; sürerse programın başka bir pencerede açık olmadığını denetleyin.',
  },
  {
    kodlar: ['SQLITE_FULL'],
    ileti: 'Diskte yeterli boş yer yok; veri yazılamadı. Yer açıp yeniden deneyin.',
  },
  {
    kodlar: ['SQLITE_CORRUPT', 'SQLITE_NOTADB'],
    ileti: 'Veri dosyası okunamıyor ya da bozulmuş olabilir. Yedekten geri yükleme seçeneğini kullanın.',
  },
  {
    kodlar: ['SQLITE_READONLY', 'SQLITE_CANTOPEN', 'SQLITE_IOERR'],
    ileti:
      'Veri dosyasına yazılamadı. Dosyanın bulunduğu klasörün yazılabilir olduğunu denetleyip yeniden deneyin.',
  },
  {
    kodlar: [
      'ETIMEDOUT',
      'ESOCKETTIMEDOUT',
      'UND_ERR_CONNECT_TIMEOUT',
      'UND_ERR_HEADERS_TIMEOUT',
      'UND_ERR_BODY_TIMEOUT',
    ],
    ileti: ZAMAN_ASIMI_ILETISI,
  },
  {
    kodlar: [
      'ECONNREFUSED',
      'ECONNRESET',
      'ENOTFOUND',
      'EAI_AGAIN',
      'EHOSTUNREACH',
      'ENETUNREACH',
      'EPIPE',
      'UND_ERR_SOCKET',
    ],
    ileti:
      'Sunucuya ulaşılamadı. İnternet bağlantınızı, vekil sunucu ve güvenlik duvarı ayarlarını denetleyip yeniden deneyin.',
  },
];

/**
 * One pair per code: the entry with ENOENT and ENOTDIR becomes two keys with the same sentence.
 * Keys match exactly, including case. A code listed in two entries would take the sentence of the
 * later one, so each code belongs in one entry.
 */
export const KOD_ILETISI: ReadonlyMap<string, string> = new Map(
  ILETI_KODLARI.flatMap(({ kodlar, ileti }) => kodlar.map((kod) => [kod, ileti])),
);

/** The `code` that a failure carries, when it is a text. */
export function hataKodu(failure: unknown): string | undefined {
  // The order matters: typeof null is 'object', and the in operator throws on null and on
  // primitives, so both must be ruled out first. The in operator also sees inherited properties,
  // such as the code of a DOMException.
  if (typeof failure !== 'object' || failure === null || !('code' in failure)) return undefined;
  // A numeric code, such as the 20 of an aborted DOMException, and an empty text count as no code.
  // The caller then goes on to the error's name.
  return typeof failure.code === 'string' && failure.code ? failure.code : undefined;
}

/** The sentence for a failure of the system, the database or the network; none for any other failure. */
export function bilinenHataIletisi(failure: unknown): string | undefined {
  // The code is read before any test for Error, so a plain object with a known code gets its
  // sentence too.
  const code = hataKodu(failure);
  // SQLite extends its input/output code by the operation that failed (SQLITE_IOERR_SHORT_READ).
  const known = code && KOD_ILETISI.get(code.startsWith('SQLITE_IOERR') ? 'SQLITE_IOERR' : code);
  // A known code says more than the name: ENOSPC on an AbortError reports the full disk, not a
  // cancellation. An unknown code doesn't end the search; the name is still tried.
  if (known) return known;
  if (!(failure instanceof Error)) return undefined;
  // Compared by name because aborts and timeouts of web APIs are DOMExceptions that differ in
  // name, not in class.
  if (failure.name === 'AbortError') return ILETI_IPTAL;
  if (failure.name === 'TimeoutError') return ZAMAN_ASIMI_ILETISI;
  return undefined;
}
