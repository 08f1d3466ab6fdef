import { foldChars } from '../../text/folding.ts';

/** A ledger tells its opening and closing entries only by their wording; a firm's name may hold such a word too. */
const CARRIED =
  /^\W*(devir|devreden|nakli ?yekun|acilis|kapanis)\b|\b(acilis|kapanis|devir) (fis|kayd|kayit|bakiye|madde)|\b(donem|yil)\w* (devir|devreden|devri)\b/;

/** The entry brings a balance from another period or takes it there: nothing was bought or sold. */
export const isCarriedBalance = (description: string | null): boolean =>
  description !== null && CARRIED.test(foldChars(description));

const CLOSING = /^\W*kapanis\W*$|\bkapanis (fis|kayd|kayit|madde)/;

/** The year-end voucher that leaves every account at zero. A loan's "kredi kapanışı" is an ordinary entry. */
export const isClosingVoucher = (description: string | null | undefined): boolean =>
  CLOSING.test(foldChars(description ?? ''));
