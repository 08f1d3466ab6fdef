// The list of a folder's firms: their information files, completed by what the data files and the user tell.
import { foldName } from '../company-code.ts';
import type { AdayDosya, DosyaOzeti } from '../klasor/dosya-ozeti.ts';
import type { FirmaYili, TaramaFirmasi } from '../klasor/firmalar.ts';
import { bosKunye, type Kunye, type KunyeKaydi, kimlikNedeni } from './kunye.ts';
import type { KunyeSatiri } from './satir.ts';
import { gercekKisiMi } from './sirket-karti.ts';
import { type YedekEslesmesi, yedekleriEslestir } from './yedek-adlari.ts';
import { type FirmaYeri, type KlasorDosyalari, pathWithin, yillariKur } from './yillar.ts';

export type Duzeltme = Pick<Kunye, 'unvan' | 'kimlikNo' | 'kimlikTuru'>;

export interface KlasorIcerigi {
  dosyalar: readonly AdayDosya[];
  yedekDosyalari: readonly AdayDosya[];
  /** By file. */
  ozetler: ReadonlyMap<string, Pick<DosyaOzeti, 'durum'>>;
  firmalar: readonly TaramaFirmasi[];
  kayitlar: readonly KunyeKaydi[];
  /**
   * By row key: that of the information file's entry, or icerikAnahtari for a firm known from data
   * files alone.
   */
  duzeltmeler: ReadonlyMap<string, Duzeltme>;
}

/** The row of a firm that only the data files name. */
export const icerikAnahtari = (firmaKey: string): string => `icerik-${firmaKey}`;

/**
 * Candidate folders are those of the information files and the topmost folder of each data file:
 * "A/B/x.mdf" gives "A", a file in the root gives none. Repeated names do no harm, since
 * yedekleriEslestir puts them in a set.
 */
export const yedekEslesmesiOf = ({ dosyalar, yedekDosyalari, kayitlar }: KlasorIcerigi): YedekEslesmesi =>
  yedekleriEslestir(yedekDosyalari, [
    ...kayitlar.map(({ klasorAdi }) => klasorAdi),
    ...dosyalar.flatMap(({ yol }) => yol.split('/').slice(0, -1).slice(0, 1)),
  ]);

/**
 * Finds the scanned firm that belongs to an information file: first by folder, then by number.
 */
function taramaEslesmesi(
  entry: KunyeKaydi,
  { firmalar, kayitlar }: KlasorIcerigi,
  { dosyalar }: KlasorDosyalari,
) {
  // A file id without an entry gives an empty path, and the result is then falsy for the root
  // folder too.
  const liesInFolder = ({ dosyaId }: { dosyaId: string }) =>
    pathWithin(entry.klasorYolu, dosyalar.get(dosyaId)?.yol ?? '');
  const { kimlikNo } = entry.kunye;
  const inFolder = entry.kaynak === 'ini' ? firmalar.filter(({ yillar }) => yillar.some(liesInFolder)) : [];
  // Where the folder holds several firms, the one with the same number is preferred, and failing
  // that the first.
  const byFolder = inFolder.find(({ vkn }) => vkn === kimlikNo) ?? inFolder[0];
  if (byFolder) return byFolder;
  // The number decides only if a single information file carries it; otherwise two rows would
  // claim the same firm and its years.
  const isAlone = kimlikNo && kayitlar.filter(({ kunye }) => kunye.kimlikNo === kimlikNo).length === 1;
  return (isAlone && firmalar.find(({ vkn }) => vkn === kimlikNo)) || null;
}

function etkinKunye(
  read: Kunye,
  firma: TaramaFirmasi | null,
  typed: Duzeltme | undefined,
): Kunye & Pick<KunyeSatiri, 'tamamlama'> {
  // What the user typed outranks both sources. The second number goes too, so gercekKisiMi then
  // judges by the typed kind alone.
  if (typed) return { ...read, ...typed, digerKimlikNo: null, neden: null, tamamlama: 'elle' };
  const found = {
    unvan: read.unvan ?? firma?.ad ?? null,
    kimlikNo: read.kimlikNo ?? firma?.vkn ?? null,
    kimlikTuru: read.kimlikTuru ?? firma?.vknTuru ?? null,
  };
  // The data files help only a firm that neden blocks, and only if title and number are then both
  // present. With one still missing, the row keeps what was read and its reason.
  return read.neden && firma && found.unvan && found.kimlikNo
    ? { ...read, ...found, neden: null, tamamlama: 'icerik' }
    : { ...read, tamamlama: 'yok' };
}

const taxpayerOf = (kunye: Kunye): KunyeSatiri['mukellefTuru'] => {
  // Must come before gercekKisiMi, which answers false for a firm without any number and would
  // make it a legal person.
  if (!kunye.kimlikTuru) return 'bilinmiyor';
  return gercekKisiMi(kunye) ? 'gercek' : 'tuzel';
};

/** Every firm as if it were new to the program. */
export function kunyeSatirlari(folder: KlasorIcerigi): KunyeSatiri[] {
  const icerikler = new Map(
    folder.firmalar.flatMap(({ yillar }) => yillar.map((year) => [year.dosyaId, year])),
  );
  // Files that were read but stand for no firm's year go into geridekiler, where they lose to any
  // other file of the same year.
  const read = [...folder.ozetler].filter(([, { durum }]) => durum === 'okundu').map(([id]) => id);
  const files = {
    icerikler,
    dosyalar: new Map(folder.dosyalar.map((file) => [file.id, file])),
    geridekiler: new Set(read.filter((id) => !icerikler.has(id))),
    yedekler: yedekEslesmesiOf(folder),
  };
  // The correction is applied first, so the status and the taxpayer kind follow the completed
  // data.
  function rowOf(key: string, kaynak: KunyeSatiri['kaynak'], read: Kunye, place: FirmaYeri): KunyeSatiri {
    const kunye = etkinKunye(read, place.firma, folder.duzeltmeler.get(key));
    return {
      ...kunye,
      key,
      kaynak,
      durum: kunye.neden ? 'okunamadi' : 'okundu',
      mukellefTuru: taxpayerOf(kunye),
      klasorAdi: place.klasorAdi,
      taramaFirmaKey: place.firma?.key ?? null,
      kayit: { tur: 'yeni' },
      yillar: yillariKur(files, place),
    };
  }
  // These rows must be finished before the others: matched, offered and the tests below are taken
  // from them to keep a firm from being listed twice.
  const described = folder.kayitlar.map((entry) =>
    rowOf(entry.key, entry.kaynak, entry.kunye, {
      firma: taramaEslesmesi(entry, folder, files),
      klasorYolu: entry.kaynak === 'ini' ? entry.klasorYolu : null,
      klasorAdi: entry.klasorAdi,
    }),
  );
  const matched = new Set(described.map(({ taramaFirmaKey }) => taramaFirmaKey));
  const offered = new Set(described.flatMap(({ yillar }) => yillar.map(({ dosyaId }) => dosyaId)));
  /** Another file of the firm's, such as a newer backup, may stand for the year. */
  const standsElsewhere = ({ dosyaId, yil }: FirmaYili) =>
    folder.kayitlar.some(
      ({ kaynak, klasorYolu }, index) =>
        kaynak === 'ini' &&
        pathWithin(klasorYolu, files.dosyalar.get(dosyaId)?.yol ?? '') !== null &&
        described[index]?.yillar.some((year) => year.yil === yil),
    );
  /** An earlier year's card may still carry a number that the firm has given up. */
  const isOfFolder = ({ ad, yillar }: TaramaFirmasi) =>
    described.some(
      (row) =>
        ad !== null &&
        foldName(row.unvan ?? '') === foldName(ad) &&
        yillar.some(({ dosyaId }) => row.yillar.some((year) => year.dosyaId === dosyaId)),
    );
  // A file without a card is a firm of its own only while no firm's folder holds it.
  const isListed = (firma: TaramaFirmasi) =>
    matched.has(firma.key) ||
    (((!firma.ad && !firma.vkn) || isOfFolder(firma)) &&
      firma.yillar.every((year) => offered.has(year.dosyaId) || standsElsewhere(year)));
  const others = folder.firmalar
    .filter((firma) => !isListed(firma))
    .map((firma) => {
      const { ad: unvan, vkn: kimlikNo, vknTuru: kimlikTuru, kodlar } = firma;
      const read = bosKunye({
        unvan,
        kimlikNo,
        kimlikTuru,
        firmaKodu: kodlar[0] ?? null,
        neden: kimlikNedeni(unvan, kimlikNo),
      });
      // The path is null and not empty, because pathWithin takes an empty folder for the root and
      // would give this row files of other firms. Its years thus come from firma alone.
      return rowOf(icerikAnahtari(firma.key), 'icerik', read, { firma, klasorYolu: null, klasorAdi: null });
    });
  return [...described, ...others];
}
