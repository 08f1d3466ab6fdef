/** The screens of the bank module, for what leads to them. */
export const BANK_ROUTES = {
  banks: '/banka/bankalar',
  limits: '/banka/limit-ve-findeks',
  products: '/banka/urun-riskleri',
  monthly: '/banka/aylik-riskler',
  analysis: '/banka/risk-analizi',
  collaterals: '/banka/teminatlar',
  guarantees: '/banka/kefaletler',
  insurances: '/banka/sigortalar',
  covenants: '/banka/kovenantlar',
  offers: '/banka/teklifler',
  processes: '/banka/surecler',
  renewals: '/banka/yenileme-takvimi',
  costs: '/banka/maliyetler',
  merchants: '/banka/uye-isyerleri',
  rating: '/banka/derecelendirme',
  file: '/banka/gorusme-dosyasi',
} as const;
