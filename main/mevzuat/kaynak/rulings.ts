// Reads the tax authority's rulings page by page.
import type { Ozelge } from '#shared/mevzuat/kayit/parsed.ts';
import { KAYNAK_ADRESLERI, KAYNAK_SINIRLARI } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import {
  GIB_OZELGE,
  type KanunKaydi,
  type OzelgeSayfasi,
  parseKanunListesi,
  parseOzelgeSayfasi,
} from '#shared/mevzuat/kaynak/ozelge-listesi.ts';
import { isSourceProblem, type KaynakIstemcisi } from './client.ts';

const BASLIKLAR = {
  'Content-Type': 'application/json',
  Accept: 'application/json',
  Origin: KAYNAK_ADRESLERI.gib,
  Referer: `${KAYNAK_ADRESLERI.gib}/`,
};

async function ask(client: KaynakIstemcisi, path: string, body: object): Promise<string> {
  const { bytes } = await client.getir(`${KAYNAK_ADRESLERI.gibApi}${path}`, {
    method: 'POST',
    headers: BASLIKLAR,
    body: JSON.stringify(body),
    ...KAYNAK_SINIRLARI.value.gibListe,
  });
  return new TextDecoder().decode(bytes);
}

export const getirKanunHaritasi = async (client: KaynakIstemcisi): Promise<KanunKaydi[]> =>
  parseKanunListesi(
    await ask(client, '/kanun/filterList?page=0&size=1000&sortFieldName=priority&sortType=ASC', {
      kanunType: 99,
    }),
  );

/** Empty for the rulings of all laws. */
export interface OzelgeSuzgeci {
  kanunIds?: readonly number[];
}

/** The portal's own pages always ask for what is published. */
const PUBLISHED = { status: 2, deleted: false, ktype: 99 };

export async function getirOzelgeSayfasi(
  client: KaynakIstemcisi,
  suzgec: OzelgeSuzgeci,
  sayfa: number,
  yon: 'ASC' | 'DESC',
  alan: 'ozelgeTarih' | 'id' = 'ozelgeTarih',
): Promise<OzelgeSayfasi> {
  const { sayfaBoyutu } = GIB_OZELGE.value;
  const query = `page=${sayfa}&size=${sayfaBoyutu}&sortFieldName=${alan}&sortType=${yon}`;
  const answer = parseOzelgeSayfasi(await ask(client, `/ozelge/list?${query}`, { ...PUBLISHED, ...suzgec }));
  const { toplamSayfa, sonSayfa } = answer;
  // Not every answer says which page it is, or that it is the last.
  return { ...answer, sayfa, sonSayfa: sonSayfa || (toplamSayfa !== null && sayfa + 1 >= toplamSayfa) };
}

export interface KanunSecimi {
  kanunIds: number[];
  /** On none of the authority's laws. */
  bulunamayanKanunlar: string[];
}

export async function kanunlariBul(
  client: KaynakIstemcisi,
  kanunNolari: readonly string[],
): Promise<KanunSecimi> {
  const laws = await getirKanunHaritasi(client);
  const found = kanunNolari.map((wanted) => ({ wanted, law: laws.find(({ no }) => no === wanted) }));
  return {
    kanunIds: found.flatMap(({ law }) => law?.id ?? []),
    bulunamayanKanunlar: found.flatMap(({ wanted, law }) => (law ? [] : [wanted])),
  };
}

const TESTED = 10;

/** Whether the server kept to the laws that it was asked for. */
export const suzgecTutuyor = ({ ozelgeler }: OzelgeSayfasi, kanunNolari: ReadonlySet<string>): boolean =>
  ozelgeler.length > 0 &&
  ozelgeler.slice(0, TESTED).every(({ kanunNo }) => kanunNo !== null && kanunNolari.has(kanunNo));

export interface IndirmeSecenekleri {
  kanunNolari: readonly string[];
  /** The most pages to read. */
  sayfaSayisi: number;
  enCokKayit?: number;
  /** Whether to read on after a page with these rulings. */
  sayfaDevam?: (ozelgeler: readonly Ozelge[]) => boolean;
  /** Also what was put up after the ruling with this identifier: rulings appear months after their dates. */
  sonrakiler?: number | null;
}

export interface IndirilenOzelgeler {
  ozelgeler: Ozelge[];
  okunanSayfa: number;
  bulunamayanKanunlar: string[];
  atlanan: number;
  sunucuSuzgeci: boolean;
  /** There was more to read when it stopped at a limit. */
  kesildi: boolean;
  /** Up to this identifier the list was looked through for what was put up late; none when it wasn't. */
  sonKimlik: number | null;
}

/** The rulings on some laws, the newest first. */
export async function indirOzelgeler(
  client: KaynakIstemcisi,
  { kanunNolari, sayfaSayisi, sayfaDevam, sonrakiler = null, ...secenekler }: IndirmeSecenekleri,
): Promise<IndirilenOzelgeler> {
  const { enCokSayfa, enCokKayit } = GIB_OZELGE.value;
  const mostPages = sayfaDevam ? sayfaSayisi : Math.min(sayfaSayisi, enCokSayfa);
  const mostRulings = secenekler.enCokKayit ?? enCokKayit;
  const { kanunIds, bulunamayanKanunlar } = await kanunlariBul(client, kanunNolari);
  const nothing = { okunanSayfa: 0, atlanan: 0, sunucuSuzgeci: false, kesildi: false, sonKimlik: null };
  if (!kanunIds.length) return { ...nothing, ozelgeler: [], bulunamayanKanunlar };

  const wanted = new Set(kanunNolari);
  let suzgec: OzelgeSuzgeci = { kanunIds };
  let page = await getirOzelgeSayfasi(client, suzgec, 0, 'DESC');
  const sunucuSuzgeci = suzgecTutuyor(page, wanted);
  if (!sunucuSuzgeci) {
    suzgec = {};
    page = await getirOzelgeSayfasi(client, suzgec, 0, 'DESC');
  }
  const kept = new Map<number, Ozelge>();
  let atlanan = page.atlanan;
  let kesildi = false;
  let okunanSayfa = 0;
  for (;;) {
    for (const ozelge of page.ozelgeler)
      if (ozelge.kanunNo && wanted.has(ozelge.kanunNo)) kept.set(ozelge.id, ozelge);
    okunanSayfa++;
    if (page.sonSayfa || !page.ozelgeler.length || sayfaDevam?.(page.ozelgeler) === false) break;
    if (okunanSayfa >= mostPages || kept.size >= mostRulings) {
      kesildi = sayfaDevam !== undefined;
      break;
    }
    page = await getirOzelgeSayfasi(client, suzgec, okunanSayfa, 'DESC');
    atlanan += page.atlanan;
  }
  const ofLaws = [...kept.values()].slice(0, mostRulings);
  const late = sonrakiler === null ? null : await sonradanEklenenler(client, suzgec, sonrakiler, mostPages);
  for (const ozelge of late?.eklenenler ?? [])
    if (ozelge.kanunNo && wanted.has(ozelge.kanunNo) && !kept.has(ozelge.id)) ofLaws.push(ozelge);
  return {
    ozelgeler: ofLaws,
    sonKimlik: late?.sonKimlik ?? null,
    okunanSayfa,
    bulunamayanKanunlar,
    atlanan,
    sunucuSuzgeci,
    kesildi,
  };
}

/**
 * Whatever the list holds above an identifier. That it can be sorted by them isn't promised: without it the search by
 * date has to do.
 */
async function sonradanEklenenler(
  client: KaynakIstemcisi,
  suzgec: OzelgeSuzgeci,
  bilinen: number,
  mostPages: number,
): Promise<{ eklenenler: Ozelge[]; sonKimlik: number | null }> {
  const eklenenler: Ozelge[] = [];
  let sonKimlik: number | null = null;
  try {
    for (let sayfa = 0; sayfa < mostPages; sayfa++) {
      const page = await getirOzelgeSayfasi(client, suzgec, sayfa, 'DESC', 'id');
      const ids = page.ozelgeler.map(({ id }) => id);
      if (ids.some((id, index) => id >= (ids[index - 1] ?? Number.POSITIVE_INFINITY))) break;
      eklenenler.push(...page.ozelgeler.filter(({ id }) => id > bilinen));
      sonKimlik ??= Math.max(bilinen, ids[0] ?? 0);
      if (page.sonSayfa || (ids.at(-1) ?? 0) <= bilinen) break;
    }
  } catch (error) {
    if (!isSourceProblem(error)) throw error;
    sonKimlik = null;
  }
  return { eklenenler, sonKimlik };
}
