/*
 * Builds the applicability rows for the VAT analysis and the provisional tax calculation. Both
 * write out a cell for each of the four kinds of books, because the source of the figures differs
 * each time: accounts, income and expense records, or professional receipts.
 */
import { cell, ISLETME, row, SERBEST } from '../row.ts';

/**
 * Both rows share this area and list no route.
 */
const VERGI = { area: 'vergi', routes: [] } as const;

/**
 * The two basit_usul cells differ in kind. VAT is 'kismen', as the analysis depends on VAT amounts
 * having been entered; provisional tax is 'uygulanmaz' because the income is exempt, not because
 * data is lacking.
 */
export const VERGI_ROWS = [
  row(
    'KDV_ANALIZI',
    'KDV analizi (beyan tutarlılığı, devreden KDV, indirim / hesaplanan oranı)',
    VERGI,
    '; KDV Kanunu md. 9, 29',
    {
      bilanco: cell('uygulanir', 'KDV analizi 191 ve 391 hesaplarından ve KDV beyannamesinden yapılır.'),
      isletme: cell(
        'uygulanir',
        'KDV analizi gelir ve gider kayıtlarındaki hesaplanan ve indirilecek KDV’den hesap özetinin KDV kutusunda yapılır.',
        ISLETME,
      ),
      serbest_meslek: cell(
        'uygulanir',
        'KDV analizi e-SMM kayıtlarındaki hesaplanan KDV, tevkifat (2 No.lu KDV) ve indirilecek KDV’den yapılır.',
        SERBEST,
      ),
      basit_usul: cell(
        'kismen',
        'Basit usulde KDV uygulaması mükellefin durumuna göre değişir; analiz yalnız kayıtlarda KDV tutarı girilmişse yapılır ve sonuç mali müşavirle doğrulanmalıdır.',
        ISLETME,
      ),
    },
  ),
  row('GECICI_VERGI', 'Geçici vergi hesabı', VERGI, '; GVK mük. md. 120, mük. md. 20/A', {
    bilanco: cell('uygulanir', 'Geçici vergi kümülatif ticari bilanço kârından hesaplanır.'),
    isletme: cell(
      'uygulanir',
      'Geçici vergi kümülatif hesap özeti kârından hesaplanır (GVK mük. md. 120).',
      ISLETME,
    ),
    serbest_meslek: cell(
      'uygulanir',
      'Geçici vergi kümülatif serbest meslek kazancından hesaplanır; kesilen stopaj mahsup edilir.',
      SERBEST,
    ),
    basit_usul: cell(
      'uygulanmaz',
      'Basit usulde kazanç gelir vergisinden istisna olduğu için geçici vergi yoktur (GVK mük. md. 20/A).',
    ),
  }),
];
