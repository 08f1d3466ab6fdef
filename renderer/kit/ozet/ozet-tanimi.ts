import { createContext } from 'react';
import type { OzetGirdisi } from './ozet-girdisi.ts';

/** What the strip says of a screen that has no summary of its own. */
export interface EkranOzetTanimi {
  /** What the screen shows. */
  neOluyor: string;
  /** What to do next. */
  bekliyor: string;
  /** The screen shows the company and the period of the top bar. */
  secimeBagli?: boolean;
  /** The strip also tells of the open findings and of critical inconsistencies. */
  tur?: 'baglam';
}

export interface OzetBaglami {
  tumSirketler: boolean;
  sirketAdi: string | null;
  donemEtiketi: string | null;
}

export function genelOzetOlustur({
  tanim,
  baglam,
}: {
  tanim: EkranOzetTanimi;
  baglam: OzetBaglami;
}): OzetGirdisi {
  const yer = baglam.tumSirketler
    ? 'Tüm şirketler'
    : [baglam.sirketAdi, baglam.donemEtiketi].filter(Boolean).join(' · ');
  return {
    neOluyor: [tanim.neOluyor],
    bekliyor: [tanim.bekliyor],
    kapsam: tanim.secimeBagli && yer ? [`Kapsam: ${yer}`] : [],
  };
}

/** The open route's own summary; the window's frame fills it. */
export const GenelOzetContext = createContext<OzetGirdisi | null>(null);

/** What the findings tell, on the routes that ask for it. */
export interface OzetEkleri {
  /** Shown while the summary itself is still being made. */
  kritik: Pick<OzetGirdisi, 'kritik' | 'kritikFazla' | 'kritikUyari'>;
  zenginlestir(girdi: OzetGirdisi, genelMi: boolean): OzetGirdisi;
}

export const OzetBaglamiContext = createContext<OzetEkleri | null>(null);
