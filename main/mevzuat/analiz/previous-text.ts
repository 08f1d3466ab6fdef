// The legislation store's text of the articles that change cards speak of.
import type { Hedef, HedefTuru } from '#shared/mevzuat/gazete/hukum/hedef.ts';
import type { DepoMaddesi, KartMetinleri, MetinKarti } from '#shared/mevzuat/kart/metinler.ts';
import type { MevzuatTuru } from '#shared/mevzuat/kayit/kinds.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import type { KartOncekiAlanlari } from '../../db/stores/mevzuat/cards.ts';
import { getMevzuatMaddeAnahtarla } from '../../db/stores/mevzuat/depo/articles.ts';
import {
  listMevzuatBelgeleriNoIle,
  listMevzuatBelgeleriTuruyle,
  type MevzuatBelgesi,
} from '../../db/stores/mevzuat/depo/documents.ts';
import type { ParseOptions } from '../../runtime/threads/parse-worker-client.ts';
import { oncelikliBelgeler } from '../depo/citations.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { ANALIZ_SINIRLARI } from './limits.ts';

/** The kinds of targets that the legislation store keeps. */
const HEDEF_BELGE_TURU: Readonly<Record<HedefTuru, MevzuatTuru>> = {
  kanun: 'kanun',
  khk: 'khk',
  cbk: 'cbk',
  tuzuk: 'tuzuk',
  yonetmelik: 'yonetmelik',
  teblig: 'teblig',
  // Of all else that is named by a number, only decisions have one.
  diger: 'cb_karari',
};
/** Their numbers are the portal's own, so texts cite them by name. */
const BY_NAME: readonly HedefTuru[] = ['yonetmelik', 'teblig', 'tuzuk'];

const adlarEslesirMi = (one: string, other: string): boolean => foldText(one) === foldText(other);

type Hedefli = Pick<Hedef, 'tur' | 'no' | 'ad'>;

export function hedefBelgesiniBul(db: Db, hedef: Hedefli | null): MevzuatBelgesi | null {
  if (!hedef) return null;
  const { no, ad } = hedef;
  const tur = HEDEF_BELGE_TURU[hedef.tur];
  const numbered = no === null ? null : enGuncel(listMevzuatBelgeleriNoIle(db, tur, no));
  if (numbered || !ad || !BY_NAME.includes(hedef.tur)) return numbered;
  const { adEslemeBelgeSiniri } = ANALIZ_SINIRLARI.value;
  const named = listMevzuatBelgeleriTuruyle(db, tur, adEslemeBelgeSiniri);
  return enGuncel(named.filter((document) => adlarEslesirMi(document.ad, ad)));
}

/** Each source has its own copy of a text; an old copy that was imported today is no newer for it. */
const enGuncel = (documents: readonly MevzuatBelgesi[]): MevzuatBelgesi | null =>
  oncelikliBelgeler(documents).find(({ guncelSurumId }) => guncelSurumId !== null) ?? null;

/** What a card's texts are made from. */
export type OncekiKarti = MetinKarti & { hedef: Hedefli | null };

export interface OncekiHal {
  metinler: KartMetinleri;
  belge: MevzuatBelgesi | null;
}

/** Finds each target and article once: an amending law has dozens of cards for one of them. */
function depoOkuyucu(db: Db) {
  const documents = new Map<string, MevzuatBelgesi | null>();
  const articles = new Map<string, DepoMaddesi | null>();
  const once = <Value>(known: Map<string, Value>, key: string, read: () => Value): Value => {
    const value = known.has(key) ? (known.get(key) as Value) : read();
    known.set(key, value);
    return value;
  };
  return ({ tur, hedef, konum }: OncekiKarti) => {
    const belge =
      tur === 'degisiklik' && hedef
        ? once(documents, JSON.stringify([hedef.tur, hedef.no, hedef.ad]), () => hedefBelgesiniBul(db, hedef))
        : null;
    const { guncelSurumId } = belge ?? {};
    const { anahtar } = konum ?? {};
    const madde =
      guncelSurumId && anahtar
        ? once(articles, `${guncelSurumId} ${anahtar}`, () => {
            const found = getMevzuatMaddeAnahtarla(db, guncelSurumId, anahtar);
            return found ? { anahtar, baslik: found.baslik, metin: found.metin } : null;
          })
        : null;
    return { belge, madde };
  };
}

/** The articles before and after the change, as the store has them now. `kanunNoOf` tells the law that a card is from. */
export async function oncekiHalleriKur<Card extends OncekiKarti>(
  { worker, deps }: Pick<MevzuatRuntime, 'worker' | 'deps'>,
  cards: readonly Card[],
  kanunNoOf: (card: Card) => string | null,
  options: ParseOptions = {},
): Promise<{ kart: Card; hal: OncekiHal }[]> {
  if (!cards.length) return [];
  const read = depoOkuyucu(deps.database.db);
  const found = cards.map((kart) => ({ kart, ...read(kart) }));
  const istekler = found.map(({ kart, belge, madde }) => ({
    kart: metinKarti(kart),
    belgeVar: belge !== null,
    madde,
    kanunNo: kanunNoOf(kart),
  }));
  const texts = await worker.run('kartMetinleri', { istekler }, options);
  return found.flatMap(({ kart, belge }, index) => {
    const metinler = texts[index];
    return metinler ? [{ kart, hal: { metinler, belge } }] : [];
  });
}

/** Only what the texts need crosses to the worker. */
const metinKarti = (card: MetinKarti): MetinKarti => ({
  tur: card.tur,
  atif: card.atif,
  konum: card.konum,
  islem: card.islem,
  eskiIbare: card.eskiIbare,
  yeniIbare: card.yeniIbare,
  ibareYeri: card.ibareYeri,
  capaIbare: card.capaIbare,
  yeniMetin: card.yeniMetin,
  yeniMadde: card.yeniMadde,
  kaynakMetin: card.kaynakMetin,
});

/** The columns that tell of the article's earlier text. */
export const oncekiYamasi = ({ metinler, belge }: OncekiHal): Omit<KartOncekiAlanlari, 'hedefAd'> => ({
  oncekiDurum: metinler.durum,
  hedefBelgeId: belge?.id ?? null,
  oncekiSurumNo: belge?.guncelSurumNo ?? null,
  oncekiSha256: belge?.guncelSha256 ?? null,
  oncekiMetin: metinler.onceki,
  yeniHali: metinler.yeniHali,
  yeniEtiketi: metinler.yeniEtiketi,
  farkJson: JSON.stringify(metinler.fark),
  oncekiNotlarJson: JSON.stringify(metinler.notlar),
});
