/**
 * Holds the codes and labels for account reconciliation letters, with two small helpers that sign
 * a reported balance and number a letter. Each list of codes has a label table keyed by the same
 * codes, so a code added to one needs an entry in the other.
 */
export const CARI_MUTABAKAT_YONLERI = ['musteri', 'satici'] as const;
export const CARI_MUTABAKAT_HESAP_ONEKLERI = { musteri: '120', satici: '320' } as const;
export const CARI_MUTABAKAT_YON_ADLARI = { musteri: 'Müşteri (120)', satici: 'Satıcı (320)' } as const;

export const CARI_MUTABAKAT_ASAMALARI = ['hazirlandi', 'gonderildi', 'yanit_geldi'] as const;
export const CARI_MUTABAKAT_ASAMA_ADLARI = {
  hazirlandi: 'Hazırlandı',
  gonderildi: 'Gönderildi',
  yanit_geldi: 'Yanıt geldi',
} as const;

export const CARI_MUTABAKAT_YANITLARI = ['mutabik', 'mutabik_degil'] as const;
export const CARI_MUTABAKAT_YANIT_ADLARI = { mutabik: 'Mutabık', mutabik_degil: 'Mutabık değil' } as const;

export const CARI_MUTABAKAT_KANALLARI = ['eposta', 'posta', 'kep', 'elden', 'diger'] as const;
export const CARI_MUTABAKAT_KANAL_ADLARI = {
  eposta: 'E-posta',
  posta: 'Posta',
  kep: 'KEP',
  elden: 'Elden',
  diger: 'Diğer',
} as const;

/** Who owes whom, in the counterparty's words. */
export const KARSI_YONLER = ['bize_borclu', 'bizden_alacakli'] as const;
/**
 * The choice sets the sign in karsiBakiyeIsaretli: a reported 500 stays 500 under bize_borclu and
 * becomes -500 under bizden_alacakli. Zero is subtracted from 0 and not negated, which would give
 * -0.
 */
export const KARSI_YON_ADLARI = {
  bize_borclu: '"Biz size borçluyuz" diyor',
  bizden_alacakli: '"Siz bize borçlusunuz" diyor',
} as const;

/** The reported amount, signed as in the company's own books. */
export const karsiBakiyeIsaretli = (minor: number, yon: (typeof KARSI_YONLER)[number]): number =>
  yon === 'bize_borclu' ? minor : 0 - minor;

export const CARI_MUTABAKAT_GOREV_KAYNAGI = 'cari-mutabakat';
export const CARI_MUTABAKAT_ROTA = '/musteri/cari-mutabakat';

/**
 * Pads to four digits but never cuts: 7 becomes 0007, and 12345 stays whole.
 */
export const mektupNo = (year: number, sequence: number): string =>
  `MM-${year}-${String(sequence).padStart(4, '0')}`;
