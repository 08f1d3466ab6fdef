import type { TitledDeclaration } from '../../belge/vergi/paper.ts';

/** How a form calls a total, folded and in order of preference. */
export interface TotalPlace {
  labels: readonly string[];
  /** The heading below which it stands, where the label alone stands in other sections, too. */
  section?: RegExp;
  /** Of a row that is called so and no more, and has an amount for each of so many columns, the one at this place. */
  column?: { at: number; of: number };
}

export const VAT_BASE = /^matrah$/;
const PAYABLE_VAT = ['odenmesi gereken katma deger vergisi', 'odenmesi gereken kdv', 'odenecek kdv'];
const COMMERCIAL_PROFIT = ['ticari bilanco kari', 'ticari kar'];
const WITHHOLDING = /^matrah ve vergi bildirimi/;
const ASSESSMENT = /^tahakkuka esas icmal/;

export const COMMERCIAL_LOSS = ['ticari bilanco zarari', 'ticari zarar'];

const inForm = (...labels: string[]): readonly TotalPlace[] => [{ labels }];
const GENERAL_TOTALS = ['toplam mal ve hizmet', 'genel toplam'];

/** Where the forms print their totals; a total without a place is none that a form prints. */
export const TOTAL_PLACES: Readonly<
  Record<TitledDeclaration, Readonly<Record<string, readonly TotalPlace[]>>>
> = {
  kdv1: {
    matrahMinor: inForm('matrah toplami', 'toplam matrah'),
    hesaplananMinor: [
      // With the VAT that was deducted before and is added again.
      { labels: ['toplam katma deger vergisi', 'toplam kdv'], section: VAT_BASE },
      { labels: ['toplam katma deger vergisi', 'hesaplanan katma deger vergisi', 'hesaplanan kdv'] },
    ],
    indirilecekMinor: inForm('indirimler toplami', 'toplam indirilecek kdv', 'indirilecek kdv toplami'),
    odenecekMinor: inForm(...PAYABLE_VAT),
    // The form also shows the VAT that was carried over from the last period.
    devredenMinor: inForm('sonraki doneme devreden'),
    iadeMinor: inForm('iade edilmesi gereken katma deger vergisi', 'iade edilmesi gereken kdv'),
  },
  kdv2: {
    matrahMinor: inForm(
      'toplam katma deger vergisi matrahi',
      'katma deger vergisi matrahi',
      'matrah toplami',
      'toplam matrah',
    ),
    odenecekMinor: inForm(...PAYABLE_VAT, 'tevkif edilen katma deger vergisi', 'tevkif edilen kdv'),
  },
  muhtasar: {
    toplamMinor: [
      { labels: ['toplam'], section: WITHHOLDING, column: { at: 1, of: 2 } },
      {
        labels: [
          'gelir vergisi kesintisi toplami',
          'kesinti tutari toplami',
          'toplam kesinti',
          'kesilen vergi',
        ],
      },
    ],
    odenecekMinor: [
      // Less what was paid before.
      { labels: ['odenecek'], section: ASSESSMENT, column: { at: 0, of: 1 } },
      { labels: ['terkin sonrasi kalan vergi', 'odenmesi gereken vergi', 'odenecek vergi'] },
    ],
    matrahMinor: [
      { labels: ['toplam'], section: WITHHOLDING, column: { at: 0, of: 2 } },
      { labels: ['odemelerin gayrisafi tutari', 'gayrisafi tutar toplami', 'matrah toplami'] },
    ],
  },
  gecici: {
    matrahMinor: inForm('gecici vergi matrahi'),
    hesaplananMinor: inForm('hesaplanan gecici vergi'),
    indirilecekMinor: inForm(
      'mahsup edilecek gecici vergi ve tevkifat',
      'mahsup edilecek tevkifat',
      'mahsup edilecek vergi',
    ),
    odenecekMinor: inForm('odenecek gecici vergi', 'odenmesi gereken gecici vergi'),
    ticariKarMinor: inForm(...COMMERCIAL_PROFIT),
  },
  kurumlar: {
    ticariKarMinor: inForm(...COMMERCIAL_PROFIT),
    // Their kinds are listed below, some under a name that holds this one.
    kkegMinor: [{ labels: ['kanunen kabul edilmeyen giderler'], column: { at: 0, of: 1 } }],
    matrahMinor: inForm('kurumlar vergisi matrahi', 'donem safi kurum kazanci'),
    hesaplananMinor: inForm('hesaplanan kurumlar vergisi'),
    odenecekMinor: inForm('odenmesi gereken kurumlar vergisi', 'odenecek kurumlar vergisi'),
  },
  ba: { toplamMinor: inForm('mal ve hizmet alim bedeli toplami', ...GENERAL_TOTALS) },
  bs: { toplamMinor: inForm('mal ve hizmet satis bedeli toplami', ...GENERAL_TOTALS) },
};

/** What a withholding return accrues, and what of that it takes off: its correction the tax of the return before. */
export const ACCRUED: TotalPlace = {
  labels: ['tahakkuk eden'],
  section: ASSESSMENT,
  column: { at: 0, of: 1 },
};
export const OFFSET: TotalPlace = { ...ACCRUED, labels: ['mahsup edilen'] };

/** Lines that hold a total's label and tell another period's amount. */
export const EARLIER_PERIODS = /onceki donem(ler)?de hesaplanan|onceki donemden devreden/;
