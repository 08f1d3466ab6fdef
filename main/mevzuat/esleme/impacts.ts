// Turns changes of the law into impacts on what rests on it, each once, for users to verify.
import { ESLEME_HEDEF_TUR_ADLARI, ESLEME_SINIRLARI } from '#shared/mevzuat/esleme/adlar.ts';
import {
  belgeAnahtari,
  degisenBelge,
  type EslesmeDuzeyi,
  maddeyeUyar,
} from '#shared/mevzuat/esleme/esleme.ts';
import { etkiOzetiMetni } from '#shared/mevzuat/esleme/metinler.ts';
import { KART_ISLEM_ADLARI } from '#shared/mevzuat/kart/adlar.ts';
import { maddeAnahtarindanEtiket } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { type EtkiKarti, listMevzuatKartlariEtkiTaramasi } from '../../db/stores/mevzuat/cards.ts';
import { eskiKopyalar, listMevzuatBelgeleriNumaralarla } from '../../db/stores/mevzuat/depo/documents.ts';
import { ekleMevzuatEtki, type MevzuatEtkisi } from '../../db/stores/mevzuat/impacts.ts';
import type { MevzuatEslemesi } from '../../db/stores/mevzuat/mappings.ts';
import { sonSurumDegisikligi } from '../depo/last-change.ts';
import { mevzuatBulgulariniSenkronla } from './findings.ts';
import { type EslemeIndeksi, eslemeIndeksiKur } from './index-of-mappings.ts';

/** A change card, or a new version of a stored text. */
type DegisiklikOlayi = Pick<
  MevzuatEtkisi,
  'kaynakTuru' | 'kaynakKimligi' | 'analizId' | 'belgeId' | 'belgeAdi' | 'islemAdi' | 'yururlukTarihi'
> & { maddeAnahtari: string | null; maddeEtiketi: string | null };

/** The same for the same change and target, whatever a user made of it. */
const etkiAnahtari = (
  { kaynakTuru, kaynakKimligi }: DegisiklikOlayi,
  { id, hedefKod }: MevzuatEslemesi,
  kod: string,
): string => [kaynakTuru, kaynakKimligi, id, ...(kod === hedefKod ? [] : [kod])].join(':');

/** Writes the impacts of one change on what one mapping names; tells how many were new. */
export function etkiYaz(
  repo: RepoContext,
  indeks: EslemeIndeksi,
  mapping: MevzuatEslemesi,
  olay: DegisiklikOlayi,
  eslesmeDuzeyi: EslesmeDuzeyi,
): number {
  const { id: eslemeId, belgeTur, belgeNo, hedefTur } = mapping;
  // An empty key stands for the whole document, hence || and not ??: null and empty both fall back
  // on the mapping's key.
  const maddeAnahtari = olay.maddeAnahtari || mapping.maddeAnahtari;
  const maddeEtiketi = olay.maddeEtiketi ?? maddeAnahtarindanEtiket(maddeAnahtari);
  let written = 0;
  for (const hedefKod of indeks.hedefKodlari(mapping)) {
    const anahtar = etkiAnahtari(olay, mapping, hedefKod);
    // The key names the source, the mapping and, for a target other than the mapping's own, its
    // code, as in “kart:k1:m1” and “kart:k1:m1:X”. It is noted before writing, so the same
    // combination met again in this run is skipped.
    if (indeks.bilinenler.has(anahtar)) continue;
    indeks.bilinenler.add(anahtar);
    // One mapping may yield several targets. For one that is not its own, the record takes the
    // name from indeks.defter, or the code where there is no name, while the summary text uses the
    // code.
    const expanded = hedefKod !== mapping.hedefKod;
    ekleMevzuatEtki(
      repo,
      {
        ...olay,
        etkiAnahtari: anahtar,
        eslemeId,
        belgeTur,
        belgeNo,
        maddeAnahtari,
        maddeEtiketi,
        hedefTur,
        hedefKod,
        eslesmeDuzeyi,
        hedefAd: expanded ? (indeks.defter.adlar.get(hedefKod) ?? hedefKod) : mapping.hedefAd,
        ozet: etkiOzetiMetni({
          belgeTur,
          belgeNo,
          maddeEtiketi,
          eslesmeDuzeyi,
          islemAdi: olay.islemAdi,
          hedefAd: expanded ? hedefKod : mapping.hedefAd,
          hedefTurAdi: ESLEME_HEDEF_TUR_ADLARI[hedefTur],
        }),
      },
      'Mevzuat değişikliği eşlenmiş maddeye denk geldi',
    );
    written++;
  }
  return written;
}

/**
 * Writes nothing for a card without a changed document or one marked ilgisiz. It leaves the
 * findings as they are, so the caller has to synchronise them after its last card.
 */
export function kartIcinEtki(repo: RepoContext, indeks: EslemeIndeksi, card: EtkiKarti): number {
  const belge = degisenBelge(card);
  if (!belge || card.incelemeDurumu === 'ilgisiz') return 0;
  // The label stays null because etkiYaz derives it from the article key.
  const olay: DegisiklikOlayi = {
    kaynakTuru: 'kart',
    kaynakKimligi: card.id,
    analizId: card.analizId,
    belgeId: card.hedefBelgeId,
    belgeAdi: card.hedefAd,
    maddeAnahtari: card.maddeAnahtari,
    maddeEtiketi: null,
    islemAdi:
      card.tur === 'elle' ? 'Elle incelenecek' : (card.islem && KART_ISLEM_ADLARI[card.islem]) || null,
    yururlukTarihi: card.yururlukTarihi,
  };
  return sum(
    (indeks.belgeye.get(belge) ?? []).map((mapping) => {
      // The level is both the test and a value stored with the impact; an empty one means that the
      // card does not touch this mapping.
      const level = maddeyeUyar(mapping, card.maddeAnahtari);
      return level ? etkiYaz(repo, indeks, mapping, olay, level) : 0;
    }),
  );
}

const sum = (counts: readonly number[]): number => counts.reduce((total, each) => total + each, 0);

const NAMED_ARTICLES = 5;

/**
 * Seven labels give the first five and “ ve 2 madde daha”; up to five are listed in full.
 */
function maddeListesi(labels: readonly string[]): string {
  const others = labels.length - NAMED_ARTICLES;
  return `${labels.slice(0, NAMED_ARTICLES).join(', ')}${others > 0 ? ` ve ${others} madde daha` : ''}`;
}

type SonDegisiklik = NonNullable<ReturnType<typeof sonSurumDegisikligi>>;

/** The impacts of the last change of a stored text. */
function surumIcinEtki(
  repo: RepoContext,
  indeks: EslemeIndeksi,
  change: SonDegisiklik,
  mappings: readonly MevzuatEslemesi[],
): number {
  const { oncekiSurumNo, yeniSurumNo } = change;
  return sum(
    mappings.map((mapping) => {
      // Several changed articles may fit one mapping, yet they are gathered into one impact for
      // each target, not one for each article.
      const changed = change.degisenMaddeler.filter(({ anahtar }) => maddeyeUyar(mapping, anahtar));
      const [first, ...others] = changed;
      if (!first) return 0;
      // A mapping with an article key keeps it. One without takes the key of a single changed
      // article; for several the key is null and the label lists them, so three changes end as an
      // empty key with three labels. The version id as source lets a later version raise new
      // impacts, while the same version raises none twice.
      const olay: DegisiklikOlayi = {
        kaynakTuru: 'surum',
        kaynakKimligi: change.yeniSurumId,
        analizId: null,
        belgeId: change.belgeId,
        belgeAdi: change.belgeAdi,
        maddeAnahtari: mapping.maddeAnahtari || (others.length ? null : first.anahtar),
        maddeEtiketi:
          mapping.maddeAnahtari || !others.length ? null : maddeListesi(changed.map(({ etiket }) => etiket)),
        islemAdi: `Depodaki metin ${oncekiSurumNo}. sürümden ${yeniSurumNo}. sürüme değişti`,
        yururlukTarihi: null,
      };
      return etkiYaz(repo, indeks, mapping, olay, 'madde');
    }),
  );
}

export interface EtkiTaramasi {
  yeniEtki: number;
  /** Cards that were read. */
  kart: number;
  /** Stored texts whose last version changed an article. */
  belge: number;
}

/** Goes through all recorded changes. Repeated over the same ones, it writes nothing. */
export function etkiTara(repo: RepoContext): EtkiTaramasi {
  const { db } = repo;
  const indeks = eslemeIndeksiKur(db);
  const { belgeye } = indeks;
  // Without mappings no change can hit anything, so neither cards nor versions are read.
  if (!belgeye.size) return { yeniEtki: 0, kart: 0, belge: 0 };
  const cards = listMevzuatKartlariEtkiTaramasi(db, ESLEME_SINIRLARI.kartTaramaSiniri);
  const ofCards = sum(cards.map((card) => kartIcinEtki(repo, indeks, card)));

  // The first mapping speaks for its group, since a group shares one document key.
  const numbers = new Set([...belgeye.values()].flatMap(([first]) => first?.belgeNo ?? []));
  // What an old copy went through before says nothing of today.
  const kopyalar = new Set(eskiKopyalar(db));
  // The lookup is by number alone, so the type comes in through the grouping; otherwise two kinds
  // of document with the same number would share their impacts.
  const stored = Map.groupBy(
    listMevzuatBelgeleriNumaralarla(db, [...numbers]).filter(({ id }) => !kopyalar.has(id)),
    ({ tur, numara }) => belgeAnahtari(tur, numara ?? ''),
  );
  let belge = 0;
  let ofVersions = 0;
  for (const [key, mappings] of belgeye)
    for (const { id, guncelSurumNo } of stored.get(key) ?? []) {
      // A first version has no predecessor to compare with.
      const change = (guncelSurumNo ?? 0) >= 2 ? sonSurumDegisikligi(db, id) : null;
      // A change that altered no article is neither counted nor written.
      if (!change?.degisenMaddeler.length) continue;
      belge++;
      ofVersions += surumIcinEtki(repo, indeks, change, mappings);
    }
  // Comes after both rounds because the findings are built from the impacts read back from the
  // store.
  mevzuatBulgulariniSenkronla(repo);
  return { yeniEtki: ofCards + ofVersions, kart: cards.length, belge };
}

/** The impacts of an analysis that has just ended. */
export function analizEtkileriniUret(repo: RepoContext, analizId: string): void {
  const indeks = eslemeIndeksiKur(repo.db);
  if (!indeks.belgeye.size) return;
  // Cards are taken from the end of the list, so impacts are written in the reverse of its order.
  // Only cards are handled here; new versions of stored texts are left to etkiTara.
  for (const card of listMevzuatKartlariEtkiTaramasi(repo.db, -1, analizId).reverse())
    kartIcinEtki(repo, indeks, card);
  mevzuatBulgulariniSenkronla(repo);
}
