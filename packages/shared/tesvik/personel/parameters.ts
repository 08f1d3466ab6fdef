/** The codes under which the ledger keeps what the R&D personnel incentives read. */
export const ARGE_CODES = {
  remote: {
    informatics: 'ARGE_UZAKTAN_BILISIM',
    other: 'ARGE_UZAKTAN_DIGER',
    statutory: 'ARGE_UZAKTAN_KANUNI',
  },
  4691: {
    supportQuota: 'TGB_DESTEK_PERSONELI_ORANI',
    supportQuotaSmallFirm: 'TGB_DESTEK_PERSONELI_ORANI_KUCUK',
    smallFirmHeadcount: 'TGB_KUCUK_FIRMA_PERSONEL',
    rate: 'TGB_STOPAJ_ORANI',
  },
  5746: {
    supportQuota: 'ARGE_DESTEK_PERSONELI_ORANI',
    rateDoctorate: 'ARGE_STOPAJ_DOKTORA',
    rateMaster: 'ARGE_STOPAJ_YUKSEK_LISANS',
    rateOther: 'ARGE_STOPAJ_DIGER',
  },
  wageCeilingMultiple: 'ARGE_UCRET_TAVAN_KATI',
  premiumShare: 'ARGE_SGK_ISVEREN_PAYI',
  fullTimeEquivalentYearlyHours: 'ARGE_TZE_YILLIK_SAAT',
} as const;

/**
 * Only the single codes are taken out by name, along with the remote group; the numeric keys are
 * read by index below.
 */
const { remote, wageCeilingMultiple, premiumShare, fullTimeEquivalentYearlyHours } = ARGE_CODES;
/**
 * Flattens the groups into 14 codes: 3 for remote work, 4 under each number and 3 single ones. A
 * code added to a group joins by itself, a new single one must be named here.
 */
export const ARGE_STAFF_CODES: readonly string[] = [
  ...Object.values(remote),
  ...Object.values(ARGE_CODES[4691]),
  ...Object.values(ARGE_CODES[5746]),
  wageCeilingMultiple,
  premiumShare,
  fullTimeEquivalentYearlyHours,
];
