/*
 * Holds the provinces and the closing date of the temporary earthquake rule as one data set. It
 * takes the shared fields of the decision and replaces their open end with the closing date.
 */
import { DECISION_DATA, decisionBasis, type IncentiveDataset } from './dataset.ts';

/**
 * Serves as both `validTo` and `lastApplicationDate`, so the two can't drift apart. DECISION_DATA
 * has to be spread before `validTo`, or its null would overwrite this date.
 */
const LAST_APPLICATION = '2026-12-31';

interface EarthquakeData {
  provinces: readonly string[];
  lastApplicationDate: string;
  note: string;
}

/** Knows provinces only: it can raise a warning, never confirm a district. */
export const earthquake: IncentiveDataset<EarthquakeData> = {
  ...DECISION_DATA,
  validTo: LAST_APPLICATION,
  code: 'tesvik.deprem-gecici-duzenleme',
  title: 'Deprem bölgesi geçici düzenlemesi',
  basis: decisionBasis(
    " geçici madde: 6 Şubat 2023 depremleri nedeniyle genel hayata etkili afet bölgesi kabul edilen ve 2018/11201 sayılı Kararın ek-2'sindeki ilçelerde 6. bölge destekleri",
  ),
  source:
    'İlçe bazlı liste Bakanlık kaynağından teyit edilmelidir; bu veri yalnız il bazında uyarı üretir. Geçici düzenleme son müracaat tarihi veri alanındadır, mevzuat değişirse yeni sürümle güncellenir.',
  data: {
    provinces: [
      'Adana',
      'Adıyaman',
      'Diyarbakır',
      'Elazığ',
      'Gaziantep',
      'Hatay',
      'Kahramanmaraş',
      'Kilis',
      'Malatya',
      'Osmaniye',
      'Şanlıurfa',
    ],
    lastApplicationDate: LAST_APPLICATION,
    note: 'Deprem bölgesi geçici düzenlemesi: afet bölgesi ilçelerinde son müracaat tarihine kadar yapılan müracaatlarda 6. bölge destekleri uygulanır (imalat sanayii NACE 10-32 ve 38.2 için konu şartı da aranmaz); ilçenizin kapsamda olup olmadığını Bakanlık listesinden teyit edin.',
  },
};
