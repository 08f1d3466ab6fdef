export const ZV_ERROR_CODES = [
  'YETKI_YOK',
  'AY_KAPALI',
  'SURUM_CAKISMASI',
  'DOGRULAMA',
  'BULUNAMADI',
  'IC_HATA',
  'OTURUM_YOK',
  'GECICI_KAPANIYOR',
] as const;

export type ZvErrorCode = (typeof ZV_ERROR_CODES)[number];

export const ZV_ERROR_DEFAULT_MESSAGES: Readonly<Record<ZvErrorCode, string>> = {
  YETKI_YOK: 'Bu işlem için yetkiniz yok.',
  AY_KAPALI: 'İlgili ay kapatıldığı için bu kayıt değiştirilemez.',
  SURUM_CAKISMASI:
    'Kayıt siz düzenlerken başka bir oturumda değişti. Güncel hâlini yenileyip tekrar deneyin.',
  DOGRULAMA: 'Girilen bilgiler geçerli değil. İşaretli alanları kontrol edin.',
  BULUNAMADI: 'İstenen kayıt bulunamadı.',
  IC_HATA: 'Beklenmeyen bir hata oluştu. Ayrıntı günlük dosyasına yazıldı.',
  OTURUM_YOK: 'Oturum açık değil. Devam etmek için giriş yapın.',
  GECICI_KAPANIYOR:
    'Geçici şirket kapanıyor; birkaç saniye sonra yeniden deneyin ya da Geçici şirketi yeniden seçin.',
};

export const SIRKET_BULUNAMADI_MESAJI =
  'Şirket bulunamadı. Şirketler listesinden başka bir şirket seçin ya da sayfayı yenileyin.';
export const SIRKET_SILINMIS_OLABILIR_MESAJI =
  'Şirket bulunamadı; başka bir işlemle silinmiş olabilir. Şirketler listesini yenileyip başka bir şirket seçin.';
export const TANIMSIZ_ISLEM_MESAJI =
  'Bu işlem şu an kullanılamıyor. Programı kapatıp yeniden açın; sorun sürerse günlük dosyasını destek ekibine iletin.';

/** The form in which an error crosses between the main process and the window. */
export interface ErrorShape {
  code: ZvErrorCode;
  message: string;
  details?: unknown;
}

/** A failure told to the user: its message is a finished Turkish sentence that says what to do next. */
export class ZvError extends Error {
  override readonly name = 'ZvError';
  readonly code: ZvErrorCode;
  declare readonly details?: unknown;

  constructor(code: ZvErrorCode, message?: string | null, details?: unknown) {
    super(message ?? ZV_ERROR_DEFAULT_MESSAGES[code]);
    this.code = code;
    if (details !== undefined) this.details = details;
  }

  toShape(): ErrorShape {
    const { code, message, details } = this;
    return details === undefined ? { code, message } : { code, message, details };
  }

  static fromShape(shape: ErrorShape): ZvError {
    return new ZvError(shape.code, shape.message, shape.details);
  }
}

/** What a rule of the program doesn't allow, in words for the user. */
export const refusal = (message: string): ZvError => new ZvError('DOGRULAMA', message);

export function refuse(message: string): never {
  throw refusal(message);
}

export const sirketBulunamadi = (): ZvError => new ZvError('BULUNAMADI', SIRKET_BULUNAMADI_MESAJI);

/** "Mali dönem bulunamadı. Listeyi yenileyip yeniden deneyin." */
export const bulunamadiIletisi = (what: string, guidance = 'Listeyi yenileyip yeniden deneyin.'): string =>
  `${what} bulunamadı. ${guidance}`;
