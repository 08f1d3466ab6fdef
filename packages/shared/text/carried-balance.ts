import { FOLDED_MONTH_NAMES } from './dates.ts';
import { foldChars } from './folding.ts';

/** Words that say from when a balance comes: "Önceki aydan devir", "01.01.2025 devir". */
const WHEN = `(?:\\d+|onceki|gecen|evvelki|ay\\w*|donem\\w*|yil\\w*|sayfa\\w*|${FOLDED_MONTH_NAMES.join('|')})`;

/** A firm or an invoice may be named with such a word too: "Açılış organizasyonu". */
const CARRIED = new RegExp(
  `^\\W*(?:${WHEN}\\W+)*(devir|devri|devreden|nakli ?yekun|acilis|kapanis)(?:\\W+(?:toplam\\w*|${WHEN}))*\\W*$|\\b(acilis|kapanis|devir|devreden) (fis|kayd|kayit|bakiye|madde)|\\b(donem|yil)\\w* (devir|devreden|devri)\\b`,
);

/** A printed ledger also carries balances from month to month: nothing was bought or sold. */
export const isCarriedBalance = (description: string | null): boolean =>
  description !== null && CARRIED.test(foldChars(description));
