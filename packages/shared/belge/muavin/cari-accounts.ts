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
