// What today's change cards touch.
import type { Db } from '../../db/connection.ts';
import { listMevzuatKartlariAraliginda } from '../../db/stores/mevzuat/cards.ts';
import { listMevzuatEtkileriAraliginda } from '../../db/stores/mevzuat/impacts.ts';
import { bugunDenetlendi } from './status.ts';

/**
 * The numbers behind one day's sentence about change cards. Affected cards and targets are counted
 * once each, however many impacts name them.
 */
export interface BugunOzeti {
  /** The day's gazette has been checked. */
  denetlendi: boolean;
  kartSayisi: number;
  /** Provisions that nobody but a person can read: they may change anything. */
  elleSayisi: number;
  /** Cards with an impact that nobody has called irrelevant. */
  etkilenenKart: number;
  parametreSayisi: number;
  /** Items, calculators, screens and rows of the scope matrix. */
  digerHedefSayisi: number;
}

/** The local day of a time, as records are stamped. */
function dayAround(now: Date): { from: string; before: string } {
  // A day number past the month's end rolls over: 31 January plus 1 gives 1 February. Local
  // midnights are used instead of adding 24 hours, so days with a clock change keep their true
  // length.
  const midnight = (days: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + days).toISOString();
  return { from: midnight(0), before: midnight(1) };
}

export function bugunOzeti(db: Db, now: Date): BugunOzeti {
  const day = dayAround(now);
  const all = listMevzuatKartlariAraliginda(db, day);
  // Only cards of this kind count as changes; the rest of the day's cards make up elleSayisi.
  const cards = new Set(all.flatMap(({ id, tur }) => (tur === 'degisiklik' ? id : [])));
  // Impacts from other kinds of sources, and those called irrelevant, are left out before anything
  // is counted.
  const impacts = listMevzuatEtkileriAraliginda(db, day).filter(
    ({ kaynakTuru, durum }) => kaynakTuru === 'kart' && durum !== 'ilgisiz',
  );
  const parameters = impacts.filter(({ hedefTur }) => hedefTur === 'parametre');
  const others = impacts.filter(({ hedefTur }) => hedefTur !== 'parametre');
  const distinct = (keys: readonly string[]) => new Set(keys).size;
  return {
    denetlendi: bugunDenetlendi(db, now),
    kartSayisi: cards.size,
    elleSayisi: all.length - cards.size,
    etkilenenKart: distinct(
      impacts.flatMap(({ kaynakKimligi }) => (cards.has(kaynakKimligi) ? kaynakKimligi : [])),
    ),
    parametreSayisi: distinct(parameters.map(({ hedefKod }) => hedefKod)),
    digerHedefSayisi: distinct(others.map(({ hedefTur, hedefKod }) => `${hedefTur}:${hedefKod}`)),
  };
}

/**
 * Chooses the sentence from the most cautious case on: no card is reported as "no change" only if
 * the gazette was checked and nothing waits for a person.
 */
export function bugunCumlesi(bugun: BugunOzeti): string {
  const { denetlendi, kartSayisi, elleSayisi, etkilenenKart, parametreSayisi, digerHedefSayisi } = bugun;
  const byHand = elleSayisi
    ? ` ${elleSayisi} hüküm elle incelenmek üzere ayrıldı; değişiklik içerebilir.`
    : '';
  if (!kartSayisi && byHand) return `Bugünün analizlerinde${byHand}`;
  if (!kartSayisi)
    return denetlendi
      ? 'Bugün yeni değişiklik kartı çıkmadı.'
      : 'Bugünün Resmî Gazetesi henüz denetlenmedi; değişiklik olup olmadığı bilinmiyor.';
  if (!etkilenenKart)
    return `Bugün ${kartSayisi} değişiklik kartı çıktı; hiçbiri programda eşlenmiş bir maddeye denk gelmedi.${byHand}`;
  // Zero counts drop out of the list. It can't end up empty here: an affected card has an impact,
  // and that falls into one of the two groups.
  const targets = [
    parametreSayisi && `${parametreSayisi} yasal parametreyi`,
    digerHedefSayisi && `${digerHedefSayisi} ekranı, hesaplayıcıyı ya da tebliğ kapsamını`,
  ].filter(Boolean);
  return `Bugün ${kartSayisi} değişiklik kartı çıktı; ${etkilenenKart} tanesi programdaki ${targets.join(' ve ')} etkileyebilir.${byHand}`;
}
