/*
 * Builds the rows of a profit distribution table in print order: part headings from templateRow,
 * each part's items from numberedItems. Part A comes from several calls, so that the unnumbered
 * net profit row can stand between items 2 and 3. Only A.1, A.2 and that net row have a bridge to
 * the income statement; the other rows keep the null default.
 */
import { template } from './basis.ts';
import { numberedItems, templateRow } from './row.ts';

/**
 * `from` carries the count on across the calls of part A: the last call starts at 3, and its
 * twelve labels become A.3 to A.14. A wrong start would repeat or skip keys.
 */
export const MSUGT_PROFIT_DISTRIBUTION_TEMPLATE = template(
  [
    templateRow('A', 'Dönem Kârının Dağıtımı', { kind: 'bolum' }),
    ...numberedItems('A', ['Dönem Kârı'], { bridge: { type: 'gelir', itemCode: 'GT.DONEM_KARI' } }),
    ...numberedItems('A', ['Ödenecek Vergi ve Yasal Yükümlülükler (-)'], {
      from: 2,
      bridge: { type: 'gelir', itemCode: 'GT.VERGI' },
    }),
    // Not in the communiqué: the annex of the corporate tax declaration prints it between items 2 and 3.
    templateRow('A.NET', 'Net Dönem Kârı', {
      code: '',
      kind: 'aratoplam',
      depth: 1,
      bridge: { type: 'gelir', itemCode: 'GT.NET_KAR' },
    }),
    ...numberedItems(
      'A',
      [
        'Geçmiş Yıllar Zararı (-)',
        'Birinci Tertip Yasal Yedek Akçe (-)',
        'İşletmede Bırakılması ve Tasarrufu Zorunlu Yasal Fonlar (-)',
        'Ortaklara Birinci Temettü (-)',
        'Personele Temettü (-)',
        'Yönetim Kuruluna Temettü (-)',
        'Ortaklara İkinci Temettü (-)',
        'İkinci Tertip Yasal Yedek Akçe (-)',
        'Statü Yedekleri (-)',
        'Olağanüstü Yedekler (Dağıtılmamış Kârlar)',
        'Diğer Yedekler',
        'Özel Fonlar',
      ],
      { from: 3 },
    ),
    templateRow('B', 'Yedeklerden Dağıtım', { kind: 'bolum' }),
    ...numberedItems('B', [
      'Dağıtılan Yedekler',
      'İkinci Tertip Yasal Yedekler (-)',
      'Ortaklara Pay (-)',
      'Personele Pay (-)',
      'Yönetim Kuruluna Pay (-)',
    ]),
    templateRow('C', 'Hisse Başına Kâr', { kind: 'bolum' }),
    templateRow('D', 'Hisse Başına Temettü', { kind: 'bolum' }),
  ],
  'profitDistribution',
);
