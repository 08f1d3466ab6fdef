import type { OzelgeSayfasi } from '#shared/mevzuat/kaynak/ozelge-listesi.ts';

type ReadPage = (sayfa: number) => Promise<OzelgeSayfasi>;

const datesOf = ({ ozelgeler }: OzelgeSayfasi): string[] => ozelgeler.flatMap(({ tarih }) => tarih ?? []);

/** The newest date among a page's rulings; none when none has one. */
export const enYeniTarih = (page: OzelgeSayfasi): string | null => datesOf(page).sort().at(-1) ?? null;

/**
 * The first page with rulings of the date or later, in a list that is sorted by date. Rulings without a date stand all
 * together at one end of the list.
 */
export async function ilkSayfayiBul(
  first: OzelgeSayfasi,
  baslangic: string,
  readPage: ReadPage,
): Promise<OzelgeSayfasi> {
  const undatedFirst = first.ozelgeler[0]?.tarih === null;
  const reaches = (page: OzelgeSayfasi): boolean => {
    const newest = enYeniTarih(page);
    return newest === null ? !undatedFirst : newest >= baslangic;
  };
  if (reaches(first) || first.toplamSayfa === null) return first;
  let [before, from] = [first.sayfa, first.toplamSayfa];
  let [earlier, found] = [first, first];
  while (from - before > 1) {
    const middle = Math.floor((before + from) / 2);
    const page = await readPage(middle);
    if (reaches(page)) [from, found] = [middle, page];
    else [before, earlier] = [middle, page];
  }
  // Without any the list ends before the date.
  return found === first ? earlier : found;
}
