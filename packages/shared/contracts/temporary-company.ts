// The temporary company lives in a database of its own. Every id made there carries a mark, so a request that
// names any of its records is recognised even when it names no company.

/** Eleven characters of the id alphabet: that no ordinary id holds them is as sure as that no two ids are equal. */
export const GECICI_ID_ISARETI = 'GEC1C1ZEVRA';

/** Length of the time that begins an id; ids sort by it. */
const TIME_LENGTH = 10;

export const GECICI_SIRKET_ID = geciciIsaretle('00000000000000000000000001');
export const GECICI_SIRKET_KOD = 'GEÇİCİ';
export const GECICI_SIRKET_AD = 'Geçici şirket';
export const GECICI_SERIT_METNI =
  'Geçici şirkette çalışıyorsunuz. Buradaki veriler kaydedilmez; şirketten ayrıldığınızda silinir.';
export const GECICI_KAPALI_MESAJI =
  'Geçici şirket açık değil. Şirket seçicisinden Geçici şirketi yeniden seçip işlemi tekrarlayın.';
export const GECICI_DOSYA_SILINEMEDI_MESAJI =
  'Geçici şirket kapatıldı ama bazı dosyaları silinemedi. Kalan dosyalar programın bir sonraki açılışında silinir.';

/** Marks a fresh id. Its time and its last characters stay, so marked ids remain distinct and in order. */
export function geciciIsaretle(id: string): string {
  return id.slice(0, TIME_LENGTH) + GECICI_ID_ISARETI + id.slice(TIME_LENGTH + GECICI_ID_ISARETI.length);
}

/** A marked id, alone or inside a longer reference; the mark by itself may stand in anything that a user types. */
const MARKED_ID = new RegExp(
  `[0-7][0-9A-HJKMNP-TV-Z]{${TIME_LENGTH - 1}}${GECICI_ID_ISARETI}[0-9A-HJKMNP-TV-Z]{5}`,
);

/** Far above the largest request: a table that is exported whole arrives with all its cells. */
export const GECICI_TARAMA_SINIRI = 20_000_000;

/** "cut" says nothing about the mark: such a request can't be sent to either database. */
export type TemporaryIdScan = 'found' | 'not found' | 'cut';

/** Looks for marked ids in every text of a request; the names of fields don't count. */
export function geciciKimlikIceriyor(value: unknown, limit = GECICI_TARAMA_SINIRI): TemporaryIdScan {
  const pending: unknown[][] = [[value]];
  let seen = 0;
  for (let values = pending.pop(); values; values = pending.pop()) {
    seen += values.length;
    if (seen > limit) return 'cut';
    for (const item of values) {
      if (typeof item === 'string') {
        if (item.includes(GECICI_ID_ISARETI) && MARKED_ID.test(item)) return 'found';
      } else if (typeof item === 'object' && item !== null) {
        pending.push(Array.isArray(item) ? item : Object.values(item));
      }
    }
  }
  return 'not found';
}
