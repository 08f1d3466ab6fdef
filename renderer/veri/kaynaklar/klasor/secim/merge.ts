// Offices open a new folder for a firm now and then; one tax number is one company all the same.
import type { KunyeSatiri, YilSatiri } from '#shared/kaynak/kunye/satir.ts';
import { secilebilirMi, tamamMi } from './selection.ts';

export interface BirlesikSatir extends KunyeSatiri {
  birlesik: { kayitSayisi: number; cakisanYillar: number[]; kullanilan: Record<number, string> } | null;
  /** By year: the key of the row whose file it is. */
  yilKaynaklari: Record<number, string>;
}

const ORIGIN_RANK = { ini: 0, zip: 1, icerik: 2 };

/** A file whose vouchers were counted goes by their number; of the others, a data file goes before a backup. */
const preference = ({ fisSatiri, yedekten }: YilSatiri) => (fisSatiri ? 1 + fisSatiri : Number(!yedekten));

function merged(first: KunyeSatiri, group: readonly KunyeSatiri[]): BirlesikSatir {
  const members = group.toSorted(
    (a, b) =>
      Number(secilebilirMi(b)) - Number(secilebilirMi(a)) ||
      ORIGIN_RANK[a.kaynak] - ORIGIN_RANK[b.kaynak] ||
      b.yillar.length - a.yillar.length,
  );
  const [main = first] = members;
  const offers = members.flatMap(({ key, yillar }) => yillar.map((year) => ({ key, year })));
  const years = [...Map.groupBy(offers, ({ year }) => year.yil).values()]
    .map((rivals) => {
      const { key, year } = rivals.reduce((kept, offer) =>
        preference(offer.year) > preference(kept.year) ? offer : kept,
      );
      const conflicts = rivals.length > 1;
      const added = year.eklendi
        ? undefined
        : (rivals.findLast((offer) => tamamMi(offer.year)) ?? rivals.find((offer) => offer.year.eklendi));
      if (!added) return { key, conflicts, year };
      // It is read again, and its period takes no other firm's books.
      if (added.year.aktarim?.dosyaDegisti) return { ...added, conflicts };
      return { key, conflicts, year: { ...year, eklendi: true, aktarim: added.year.aktarim } };
    })
    .sort((a, b) => b.year.yil - a.year.yil);
  const conflicting = years.filter(({ conflicts }) => conflicts).map(({ year }) => year);
  return {
    ...main,
    kayit: (members.find(({ kayit }) => kayit.tur === 'mevcut') ?? main).kayit,
    yillar: years.map(({ year }) => year),
    birlesik: {
      kayitSayisi: group.length,
      cakisanYillar: conflicting.map(({ yil }) => yil),
      kullanilan: Object.fromEntries(conflicting.map(({ yil, kaynakDosya }) => [yil, kaynakDosya])),
    },
    yilKaynaklari: Object.fromEntries(years.map(({ key, year }) => [year.yil, key])),
  };
}

export function vknBirlestir(rows: readonly KunyeSatiri[]): BirlesikSatir[] {
  const groups = Map.groupBy(rows, ({ kimlikNo }) => kimlikNo);
  return rows.flatMap((row) => {
    const group = (row.kimlikNo && groups.get(row.kimlikNo)) || [row];
    if (group.length === 1) return { ...row, birlesik: null, yilKaynaklari: {} };
    return group[0] === row ? merged(row, group) : [];
  });
}
