import { foldChars } from './folding.ts';

/** A firm or an invoice may be named with such a word too: "Açılış organizasyonu". */
const CARRIED =
  /^\W*(devir|devreden|nakli ?yekun|acilis|kapanis)\W*$|\b(acilis|kapanis|devir|devreden) (fis|kayd|kayit|bakiye|madde)|\b(donem|yil)\w* (devir|devreden|devri)\b/;

/** A printed ledger also carries balances from month to month: nothing was bought or sold. */
export const isCarriedBalance = (description: string | null): boolean =>
  description !== null && CARRIED.test(foldChars(description));
