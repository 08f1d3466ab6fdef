/** Trade receivables and payables with their notes and advances: accounts that are kept for each counterparty. */
export const CARI_ANA_HESAPLAR = [
  '120',
  '121',
  '128',
  '159',
  '220',
  '221',
  '320',
  '321',
  '340',
  '420',
  '421',
];

/** Rediscounts and provisions change what a claim or a debt is worth in the balance sheet, not what is owed. */
export const DEGERLEME_HESAPLARI = [
  '122',
  '124',
  '129',
  '137',
  '139',
  '222',
  '224',
  '229',
  '237',
  '239',
  '322',
  '337',
  '422',
  '437',
];
