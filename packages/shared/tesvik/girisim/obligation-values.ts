// The duty to invest a part of the technopark exemption or of the R&D deduction in venture capital.

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * The list is the source of the union type below, and the label tables are keyed by that union, so
 * a code added here doesn't compile until it has its labels.
 */
export const GIRIS_VC_REGIMES = ['tgb_4691', 'arge_5746'] as const;
export type VcRegime = (typeof GIRIS_VC_REGIMES)[number];
export const GIRIS_VC_REGIME_LABELS: Labels<VcRegime> = {
  tgb_4691: 'Teknokent kazanç istisnası (4691 ek md. 3)',
  arge_5746: 'Ar-Ge ve tasarım indirimi (5746 md. 3/14)',
};
export const GIRIS_VC_BASE_LABELS: Labels<VcRegime> = {
  tgb_4691: 'İstisna edilen kazanç',
  arge_5746: 'Yararlanılan indirim',
};

export const GIRIS_VC_INSTRUMENTS = ['fon', 'ortaklik', 'kulucka', 'diger'] as const;
export type VcInstrument = (typeof GIRIS_VC_INSTRUMENTS)[number];
export const GIRIS_VC_INSTRUMENT_LABELS: Labels<VcInstrument> = {
  fon: 'Girişim sermayesi yatırım fonu payı',
  ortaklik: 'Girişim sermayesi yatırım ortaklığı payı',
  kulucka: 'Kuluçka merkezindeki girişime sermaye',
  diger: 'Diğer',
};

/**
 * In the obligation calculation only a payment marked 'uygun' can count; 'dogrulanmali' keeps it
 * out but leaves the result open, while 'uygun_degil' rules it out.
 */
export const GIRIS_ELIGIBILITIES = ['dogrulanmali', 'uygun', 'uygun_degil'] as const;
export type Eligibility = (typeof GIRIS_ELIGIBILITIES)[number];
export const GIRIS_ELIGIBILITY_LABELS: Labels<Eligibility> = {
  dogrulanmali: 'Doğrulanmalı',
  uygun: 'Uygun',
  uygun_degil: 'Uygun değil',
};

/**
 * 'bekliyor' and 'eksik_yerine_getirildi' both mean that money is lacking; the deadline parts
 * them. 'hesaplanamiyor' stands for an unknown duty and must not be read as 'yukumluluk_yok', a
 * duty known to be zero.
 */
export const GIRIS_VC_STATUSES = [
  'hesaplanamiyor',
  'yukumluluk_yok',
  'tamamlandi',
  'bekliyor',
  'eksik_yerine_getirildi',
] as const;
export type VcStatus = (typeof GIRIS_VC_STATUSES)[number];
export const GIRIS_VC_STATUS_LABELS: Labels<VcStatus> = {
  hesaplanamiyor: 'Hesaplanamıyor',
  yukumluluk_yok: 'Yükümlülük yok',
  tamamlandi: 'Tamamlandı',
  bekliyor: 'Bekliyor',
  eksik_yerine_getirildi: 'Eksik yerine getirildi',
};
