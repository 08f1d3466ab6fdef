export const SQL_DRIVER_ERROR_CODES = [
  'giris',
  'veritabani',
  'ornek',
  'zaman_asimi',
  'ag',
  'sertifika',
  'izin',
  'sunucu',
  'surucu',
  'platform',
  'surec',
  'parametre',
  'sorgu',
  'cikti',
  'arac',
  'localdb',
  'localdb_kapali',
  'is_parcacigi',
] as const;
export type SqlDriverErrorCode = (typeof SQL_DRIVER_ERROR_CODES)[number];

/** The server, or the way to it, failed; the message is for the user. */
export class SqlDriverError extends Error {
  override readonly name = 'SqlDriverError';
  readonly code: SqlDriverErrorCode;

  constructor(message: string, code: SqlDriverErrorCode) {
    super(message);
    this.code = code;
  }
}

/** A statement that may not be sent. */
export class UnsafeSqlError extends Error {
  override readonly name = 'UnsafeSqlError';
}

export class SqlTaskCancelledError extends Error {
  override readonly name = 'SqlTaskCancelledError';
  readonly kullaniciyaGosterilir = true;

  constructor() {
    super('İşlem kullanıcı tarafından iptal edildi.');
  }
}

/** A mapping names what discovery never saw, or lacks what a statement needs. */
export class MappingIdentifierError extends Error {
  override readonly name = 'MappingIdentifierError';
}
