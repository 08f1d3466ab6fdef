/** The shape of a tariff of law 197. Each of its rows is one text in the ledger. */
export interface MtvTarifesi {
  kod: string;
  ad: string;
  satirSayisi: number;
  /** Its rows also have an upper limit of the vehicle's value. */
  degerli: boolean;
  /** The oldest age of each group but the last. */
  yasSinirlari: readonly number[];
  /** The power bands that lead an electric vehicle to its rows. */
  kwKodu?: string;
}

const CAR_AGES = [3, 6, 11, 15];

export const MTV_II_SATIRLARI = [
  'Minibüs',
  'Panel van ve motorlu karavan, 1900 cm³ ve aşağısı',
  'Panel van ve motorlu karavan, 1901 cm³ ve yukarısı',
  'Otobüs, 25 kişiye kadar',
  'Otobüs, 26–35 kişi',
  'Otobüs, 36–45 kişi',
  'Otobüs, 46 kişi ve yukarısı',
  'Kamyonet, kamyon, çekici: 1.500 kg’a kadar',
  'Kamyonet, kamyon, çekici: 1.501–3.500 kg',
  'Kamyonet, kamyon, çekici: 3.501–5.000 kg',
  'Kamyonet, kamyon, çekici: 5.001–10.000 kg',
  'Kamyonet, kamyon, çekici: 10.001–20.000 kg',
  'Kamyonet, kamyon, çekici: 20.001 kg ve yukarısı',
] as const;

/** By take-off weight. */
export const MTV_IV_SATIRLARI = [
  'Uçak ve helikopter, 1.150 kg’a kadar',
  'Uçak ve helikopter, 1.151–1.800 kg',
  'Uçak ve helikopter, 1.801–3.000 kg',
  'Uçak ve helikopter, 3.001–5.000 kg',
  'Uçak ve helikopter, 5.001–10.000 kg',
  'Uçak ve helikopter, 10.001–20.000 kg',
  'Uçak ve helikopter, 20.001 kg ve yukarısı',
] as const;

/** The two rows of vans and motor caravans. */
export const MTV_PANEL_VAN = { kucuk: 2, buyuk: 3 } as const;
export const isPanelVan = (satirNo: number): boolean =>
  satirNo === MTV_PANEL_VAN.kucuk || satirNo === MTV_PANEL_VAN.buyuk;

/** Of the tariffs whose row the user chooses. */
export const MTV_SON_SATIR = MTV_II_SATIRLARI.length;

export const MTV_TARIFELERI: Readonly<Record<'I' | 'IA' | 'MOTOSIKLET' | 'II' | 'IV', MtvTarifesi>> = {
  I: {
    kod: 'I',
    ad: '(I) sayılı tarife',
    satirSayisi: 20,
    degerli: true,
    yasSinirlari: CAR_AGES,
    kwKodu: 'MTV_ELEKTRIKLI_KW_I',
  },
  IA: {
    kod: 'IA',
    ad: '(I/A) sayılı tarife',
    satirSayisi: 9,
    degerli: false,
    yasSinirlari: CAR_AGES,
    kwKodu: 'MTV_ELEKTRIKLI_KW_IA',
  },
  MOTOSIKLET: {
    kod: 'MOTOSIKLET',
    ad: 'Motosiklet tarifesi',
    satirSayisi: 4,
    degerli: false,
    yasSinirlari: CAR_AGES,
    kwKodu: 'MTV_ELEKTRIKLI_KW_MOTOSIKLET',
  },
  II: {
    kod: 'II',
    ad: '(II) sayılı tarife',
    satirSayisi: MTV_SON_SATIR,
    degerli: false,
    yasSinirlari: [6, 15],
  },
  IV: {
    kod: 'IV',
    ad: '(IV) sayılı tarife',
    satirSayisi: MTV_IV_SATIRLARI.length,
    degerli: false,
    yasSinirlari: [3, 5, 10],
  },
};

export const mtvSatirKodu = (tarife: string, no: number): string =>
  `MTV_${tarife}_${String(no).padStart(2, '0')}`;

export const mtvSatirKodlari = ({ kod, satirSayisi }: MtvTarifesi): string[] =>
  Array.from({ length: satirSayisi }, (_, index) => mtvSatirKodu(kod, index + 1));
