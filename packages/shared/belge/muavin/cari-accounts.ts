/** Trade receivables and payables with their notes and advances: accounts that are kept for each counterparty. */
export const CARI_ANA_HESAPLAR = [
  '120',
  '121',
  '127',
  '128',
  '159',
  '220',
  '221',
  '227',
  '320',
  '321',
  '329',
  '340',
  '420',
  '421',
  '429',
];

/** Notes: what one voucher gives and takes on such an account is renewed, and neither paid nor owed anew. */
export const SENET_ANA_HESAPLAR = ['121', '221', '321', '421'];

/** What settles no claim and no debt: rediscounts and provisions change its worth alone, deposits only secure it. */
export const BORC_KAPATMAYAN_HESAPLAR = [
  '122',
  '124',
  '126',
  '129',
  '137',
  '139',
  '222',
  '224',
  '226',
  '229',
  '237',
  '239',
  '322',
  '326',
  '337',
  '422',
  '426',
  '437',
];
