// The article that a change card speaks of, before and after the change.
import { diffWords, type FarkParcasi } from '../fark/word-diff.ts';
import type { DegisiklikKarti } from '../gazete/kart/kart.ts';
import { yururlukIbareleri } from '../metin/ibareler.ts';
import { maddeIsaretiniSoy } from '../metin/madde-metni.ts';
import type { OncekiDurum } from './adlar.ts';
import { ayniMetinMi, degistir } from './degistir.ts';

export type MetinKarti = Pick<
  DegisiklikKarti,
  | 'tur'
  | 'atif'
  | 'konum'
  | 'islem'
  | 'eskiIbare'
  | 'yeniIbare'
  | 'ibareYeri'
  | 'capaIbare'
  | 'yeniMetin'
  | 'yeniMadde'
  | 'kaynakMetin'
>;

/** The article as the legislation store has it. */
export interface DepoMaddesi {
  anahtar: string;
  baslik: string | null;
  metin: string;
}

export interface KartMetinleri {
  durum: OncekiDurum;
  onceki: string | null;
  yeniHali: string | null;
  /** What `yeniHali` is; the article's new state when none. */
  yeniEtiketi: string | null;
  fark: FarkParcasi[];
  notlar: string[];
}

const BOS: Omit<KartMetinleri, 'durum'> = {
  onceki: null,
  yeniHali: null,
  yeniEtiketi: null,
  fark: [],
  notlar: [],
};

const NO_ARTICLE =
  'Değişiklik tek bir maddeye bağlanamadı (cetvel, liste ya da bölüm); önceki metin için belgeyi açın.';
const ALREADY =
  'Değişiklik belgenin depodaki metnine işlenmiş. Değişmeden önceki hali için belgenin geçmişindeki eski sürümle karşılaştırın.';
const NEW_ARTICLE_DIFFERS =
  'Bu madde belgenin depodaki metninde başka bir metinle var; sonradan değişmiş olabilir. İkisini karşılaştırın.';

/** Whether a note of the article names the very provision from which the card was made. */
const islenmisMi = (text: string, { atif }: MetinKarti, lawNo: string | null): boolean =>
  lawNo !== null &&
  yururlukIbareleri(text).some(({ kanunNo, maddeNo }) => kanunNo === lawNo && atif === `MADDE ${maddeNo}`);

function yeniMaddeMetinleri({ yeniMetin }: MetinKarti, stored: DepoMaddesi | null): KartMetinleri {
  const yeniHali = yeniMetin ?? '';
  const result = { ...BOS, durum: 'yeni_madde', yeniHali, yeniEtiketi: 'Eklenen madde' } as const;
  if (!stored || ayniMetinMi(stored.metin, maddeIsaretiniSoy(yeniHali).govde)) return result;
  return { ...result, notlar: [NEW_ARTICLE_DIFFERS] };
}

/**
 * The texts of a card. `belgeVar`: the store holds the document; `madde` is its article. `lawNo` is the number of the
 * amending law, where it is one. What can't be told for sure is left out, with a note that says so.
 */
export function kartMetinleriniKur(
  card: MetinKarti,
  belgeVar: boolean,
  madde: DepoMaddesi | null,
  lawNo: string | null = null,
): KartMetinleri {
  if (card.tur === 'elle') return { ...BOS, durum: 'uygulanamaz' };
  if (card.yeniMadde) return yeniMaddeMetinleri(card, madde);
  if (!belgeVar) return { ...BOS, durum: 'belge_yok' };
  if (!card.konum?.anahtar) return { ...BOS, durum: 'uygulanamaz', notlar: [NO_ARTICLE] };
  if (!madde) return { ...BOS, durum: 'madde_yok' };

  const amended: KartMetinleri = {
    ...BOS,
    durum: 'depoda',
    yeniHali: madde.metin,
    yeniEtiketi: 'Depodaki metin',
    notlar: [ALREADY],
  };
  if (islenmisMi(madde.metin, card, lawNo)) return amended;
  const change = degistir(card, madde);
  if (change === 'islenmis') return amended;
  if ('neden' in change)
    return {
      ...BOS,
      durum: 'depoda',
      onceki: madde.metin,
      notlar: [
        `Maddenin yeni hali kurulamadı: ${change.neden} Değişikliği aşağıdaki madde metninde kendiniz uygulayın.`,
      ],
    };
  const { eski, yeni, basliklar, etiket = null, notlar = [] } = change;
  const onceki = withTitle(basliklar?.eski, eski);
  const yeniHali = withTitle(basliklar?.yeni, yeni);
  return {
    durum: 'depoda',
    onceki,
    yeniHali,
    yeniEtiketi: etiket,
    fark: diffWords(onceki, yeniHali),
    notlar,
  };
}

const withTitle = (title: string | null | undefined, text: string): string =>
  title ? `${title}\n${text}` : text;
