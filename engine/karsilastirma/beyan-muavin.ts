import { defined } from '#shared/money/defined.ts';
import { missing } from '#shared/money/figure.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { defterYok, type Hareket, hesapYok, para, type TurSonucu, turuKarsilastir, tutarOf } from './kind.ts';

export const BEYAN_MUAVIN_ESLEMELERI = defined(
  [
    {
      beyanTuru: 'kdv1',
      alan: 'matrahMinor',
      anaKod: '600',
      yon: 'alacak',
      etiket: 'KDV matrahı ↔ 600 alacak',
      aciklama:
        'İstisna satışlar, duran varlık satışları, vade ve kur farkı faturaları olağan fark nedenleridir.',
    },
    {
      beyanTuru: 'kdv1',
      alan: 'hesaplananMinor',
      anaKod: '391',
      yon: 'alacak',
      etiket: 'Hesaplanan KDV ↔ 391 alacak',
      aciklama: 'Alış iadelerinin KDV’si ve başka ayda kaydedilen faturalar olağan fark nedenleridir.',
    },
    {
      beyanTuru: 'kdv1',
      alan: 'indirilecekMinor',
      anaKod: '191',
      yon: 'borc',
      etiket: 'İndirilecek KDV ↔ 191 borç',
      aciklama:
        'Beyan edilen indirim, önceki dönemden devreden KDV’yi de içerir; 191 hesabının hareketi içermez.',
    },
    {
      beyanTuru: 'muhtasar',
      alan: 'toplamMinor',
      anaKod: '360',
      yon: 'alacak',
      etiket: 'Muhtasar vergisi ↔ 360 alacak',
      aciklama: '360 hesabında ödenecek KDV, geçici vergi ve damga vergisi gibi başka vergiler de izlenir.',
    },
  ] as const,
  'Tekdüzen Hesap Planı',
  '1994-01-01',
);
type Esleme = (typeof BEYAN_MUAVIN_ESLEMELERI.value)[number];

export interface BeyanTutari extends Pick<Esleme, 'beyanTuru' | 'alan'> {
  ay: string;
  tutarMinor: number | null;
  kaynak: SourceRef;
}

interface Muavin {
  kaynak: SourceRef;
  etiket: string;
  kapsamBaslangic: string | null;
  kapsamBitis: string | null;
  toplamlar: readonly (Hareket & { ay: string; anaKod: string })[];
  /** Those of the compared main accounts that the ledger holds at all. */
  hesaplar: readonly string[];
}

export interface BeyanMuavinGirdisi {
  beyanlar: readonly BeyanTutari[];
  muavin: Muavin | null;
  muavinYokNedeni?: string;
  notlar: readonly string[];
}

/** A ledger's dates are those of its first and last entry, so the months in which they lie count. */
const ayKapsanir = ({ kapsamBaslangic, kapsamBitis }: Muavin, ay: string) =>
  ay >= (kapsamBaslangic?.slice(0, 7) ?? ay) && ay <= (kapsamBitis?.slice(0, 7) ?? ay);

function ledgerSide({ muavin, muavinYokNedeni }: BeyanMuavinGirdisi, ay: string, { anaKod, yon }: Esleme) {
  if (!muavin)
    return missing(
      muavinYokNedeni ?? 'Seçili dönemde muavin yok; yevmiye aktarılınca karşılaştırma yapılır.',
      [],
      ['Muavin'],
      'para',
    );
  if (!ayKapsanir(muavin, ay))
    return missing(
      `Muavin ${ay} ayını kapsamıyor; muavin hareketleri bu ay için bulunamadı.`,
      [muavin.kaynak],
      [`${ay} muavin hareketi`],
      'para',
    );
  if (!muavin.hesaplar.includes(anaKod)) return hesapYok(anaKod, muavin.kaynak);
  const total = muavin.toplamlar.find((row) => row.ay === ay && row.anaKod === anaKod);
  return para(
    tutarOf(total, yon),
    src('kayit', `${anaKod}:${ay}`, `${muavin.etiket} · ${anaKod} ${ay}`, { table: 'ledger_entries' }),
  );
}

export function beyanMuavinKarsilastir(girdi: BeyanMuavinGirdisi): TurSonucu {
  if (!girdi.beyanlar.length)
    return defterYok(
      'beyan_muavin',
      'Seçili dönemde verilmiş KDV-1 veya muhtasar beyanname kaydı yok; Beyanname Analizi ekranından ekleyin.',
    );
  return turuKarsilastir('beyan_muavin', {
    kaynakEtiketi: girdi.muavin?.etiket,
    notlar: girdi.notlar,
    bosNeden: 'Beyannamelerde karşılaştırılabilecek tutar alanı yazılmamış.',
    kalemler: girdi.beyanlar.flatMap(({ beyanTuru, ay, alan, tutarMinor, kaynak }) => {
      const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find(
        (row) => row.beyanTuru === beyanTuru && row.alan === alan,
      );
      if (!esleme || tutarMinor === null) return [];
      const grup = `${beyanTuru}:${ay}`;
      return {
        anahtar: `${grup}:${alan}`,
        etiket: `${ay} · ${esleme.etiket}`,
        grup,
        sol: para(tutarMinor, kaynak),
        sag: ledgerSide(girdi, ay, esleme),
        not: esleme.aciklama,
      };
    }),
  });
}
