// Investors' money, the startup badge and employees' shares.

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * A new code in this or a list below also needs a label, or the Labels record no longer compiles.
 */
export const GIRIS_DEAL_KINDS = ['hibe', 'yatirim', 'borc', 'yatirimci_indirimi'] as const;
export type DealKind = (typeof GIRIS_DEAL_KINDS)[number];
export const GIRIS_DEAL_KIND_LABELS: Labels<DealKind> = {
  hibe: 'Girişim desteği (hibe)',
  yatirim: 'Yatırım alma',
  borc: 'Borçla finansman',
  yatirimci_indirimi: 'Girişime sermaye koyma',
};

/**
 * assessDeal treats 'kapandi' and 'cikis' as closed. A deal in 'vazgecildi' raises no issues and
 * takes no part in the deductions.
 */
export const GIRIS_DEAL_PHASES = [
  'gorusme',
  'on_anlasma',
  'sozlesme',
  'kapandi',
  'cikis',
  'vazgecildi',
] as const;
export type DealPhase = (typeof GIRIS_DEAL_PHASES)[number];
export const GIRIS_DEAL_PHASE_LABELS: Labels<DealPhase> = {
  gorusme: 'Görüşme',
  on_anlasma: 'Ön anlaşma',
  sozlesme: 'Sözleşme imzalandı',
  kapandi: 'Kapanış yapıldı',
  cikis: 'Çıkış yapıldı',
  vazgecildi: 'Vazgeçildi',
};

/**
 * 'kredi' and 'donusturulebilir' count as lent money and bring the deduction to zero; the other
 * codes don't, 'belirsiz' included.
 */
export const GIRIS_INSTRUMENTS = ['pay', 'donusturulebilir', 'hibe', 'kredi', 'belirsiz'] as const;
export type DealInstrument = (typeof GIRIS_INSTRUMENTS)[number];
export const GIRIS_INSTRUMENT_LABELS: Labels<DealInstrument> = {
  pay: 'Pay',
  donusturulebilir: 'Paya dönüştürülebilir borç',
  hibe: 'Hibe',
  kredi: 'Kredi',
  belirsiz: 'Belirsiz',
};

/**
 * Only 'teknogirisim_sermaye' leads to a computed deduction; 'girisim_fonu' just gets a note on
 * where to enter it.
 */
export const GIRIS_DEDUCTION_ROUTES = ['yok', 'teknogirisim_sermaye', 'girisim_fonu', 'belirsiz'] as const;
export type DeductionRoute = (typeof GIRIS_DEDUCTION_ROUTES)[number];
export const GIRIS_DEDUCTION_ROUTE_LABELS: Labels<DeductionRoute> = {
  yok: 'İndirim yok',
  teknogirisim_sermaye: 'Teknogirişim sermaye desteği (5746 md. 3/5)',
  girisim_fonu: 'Girişim sermayesi fonu (VUK md. 325/A)',
  belirsiz: 'Belirsiz',
};

/**
 * 'mukellef_degil' gives a known zero, whereas 'belirsiz' can leave the deduction missing. The tax
 * effect is worked out for 'kurum' alone.
 */
export const GIRIS_INVESTOR_TAXPAYERS = ['kurum', 'gelir', 'mukellef_degil', 'belirsiz'] as const;
export type InvestorTaxpayer = (typeof GIRIS_INVESTOR_TAXPAYERS)[number];
export const GIRIS_INVESTOR_TAXPAYER_LABELS: Labels<InvestorTaxpayer> = {
  kurum: 'Kurumlar vergisi mükellefi',
  gelir: 'Gelir vergisi mükellefi',
  mukellef_degil: 'Mükellef değil',
  belirsiz: 'Belirsiz',
};

/** To have applied is not to hold the badge. */
export const GIRIS_BADGE_PHASES = ['hazirlaniyor', 'basvuruldu', 'verildi', 'reddedildi', 'iptal'] as const;
/**
 * The recorded step, not the validity on a given day, which also depends on the badge's dates.
 */
export type BadgePhase = (typeof GIRIS_BADGE_PHASES)[number];
export const GIRIS_BADGE_PHASE_LABELS: Labels<BadgePhase> = {
  hazirlaniyor: 'Hazırlanıyor',
  basvuruldu: 'Başvuruldu',
  verildi: 'Rozet verildi',
  reddedildi: 'Olumsuz sonuçlandı',
  iptal: 'İptal edildi',
};

/**
 * 'verildi' and 'iptal' are badge phases too, but 'verildi' means a granted right here, so the two
 * label tables aren't interchangeable.
 */
export const GIRIS_SHARE_PHASES = ['planlandi', 'verildi', 'iktisap', 'satildi', 'iptal'] as const;
export type SharePhase = (typeof GIRIS_SHARE_PHASES)[number];
export const GIRIS_SHARE_PHASE_LABELS: Labels<SharePhase> = {
  planlandi: 'Planlandı',
  verildi: 'Hak verildi',
  iktisap: 'Paylar edinildi',
  satildi: 'Satıldı',
  iptal: 'İptal edildi',
};
