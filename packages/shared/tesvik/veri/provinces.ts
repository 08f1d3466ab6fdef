/*
 * Maps each province to its incentive region and finds a province by a typed name. The table is
 * expanded once, when the module loads, from one string per region; the lookup then compares
 * folded keys of both names and gives undefined when none matches.
 */
import { valueKey } from '../../text/folding.ts';
import { DECISION_DATA, decisionBasis, type IncentiveDataset } from './dataset.ts';

export interface ProvinceRegion {
  /**
   * The Turkish spelling as listed, kept for display; the lookup folds it only while comparing.
   */
  name: string;
  /** 1 to 6; the higher, the more support. */
  region: number;
}

/**
 * The position of a string decides the region: Van stands in the sixth, at index 5, and gets
 * region 6. Never reorder the strings, and separate names with exactly a comma and one space,
 * because the split relies on it.
 */
const REGIONS = [
  'Ankara, Antalya, Bursa, Eskişehir, İstanbul, İzmir, Kocaeli, Muğla',
  'Aydın, Balıkesir, Bolu, Çanakkale, Denizli, Edirne, Kayseri, Konya, Manisa, Mersin, Sakarya, Tekirdağ, Yalova',
  'Adana, Bilecik, Burdur, Düzce, Gaziantep, Isparta, Karabük, Karaman, Kırıkkale, Kırklareli, Kütahya, Nevşehir, Rize, Samsun, Trabzon, Uşak, Zonguldak',
  'Afyonkarahisar, Aksaray, Amasya, Artvin, Çorum, Elazığ, Erzincan, Kastamonu, Kırşehir, Malatya, Sivas',
  'Bartın, Bayburt, Çankırı, Erzurum, Giresun, Hatay, Kahramanmaraş, Kilis, Niğde, Ordu, Osmaniye, Sinop, Tokat, Tunceli, Yozgat',
  'Adıyaman, Ağrı, Ardahan, Batman, Bingöl, Bitlis, Diyarbakır, Gümüşhane, Hakkari, Iğdır, Kars, Mardin, Muş, Siirt, Şanlıurfa, Şırnak, Van',
];

export const provinceRegion: IncentiveDataset<{ provinces: readonly ProvinceRegion[] }> = {
  ...DECISION_DATA,
  code: 'tesvik.il-bolge',
  title: 'İl → teşvik bölgesi (EK-2)',
  basis: decisionBasis(' EK-2 "Yatırım Teşvik Uygulamalarında Bölgeler"'),
  source:
    'Resmî Gazete sayısı taranmış görüntü olduğundan tablo, yayımlanmış iki bağımsız kaynaktan aktarıldı. 81 ilin tamamını kapsar (8 + 13 + 17 + 11 + 15 + 17).',
  data: {
    provinces: REGIONS.flatMap((names, index) =>
      names.split(', ').map((name) => ({ name, region: index + 1 })),
    ),
  },
};

/** The province that a typed name means, whatever its case and accents. */
export const provinceNamed = (name: string | null | undefined): ProvinceRegion | undefined =>
  provinceRegion.data.provinces.find((province) => valueKey(province.name) === valueKey(name));
