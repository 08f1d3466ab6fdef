import { FOLDED_MONTH_NAMES } from './dates.ts';
import { foldChars } from './folding.ts';

/** Words that say from when a balance comes: "Önceki aydan devir", "01.01.2025 devir". */
const WHEN = `(?:\\d+|onceki|gecen|evvelki|ay\\w*|donem\\w*|yil\\w*|sayfa\\w*|${FOLDED_MONTH_NAMES.join('|')})`;

/** A firm or an invoice may be named with such a word too: "Açılış organizasyonu". */
const CARRIED = new RegExp(
  `^\\W*(?:${WHEN}\\W+)*(devir|devri|devreden|nakli ?yekun|acilis|kapanis)(?:\\W+(?:toplam\\w*|${WHEN}))*\\W*$|\\b(acilis|kapanis|devir|devreden) (fis|kayd|kayit|bakiye|madde)|\\b(donem|yil)\\w* (devir|devreden|devri)\\b`,
);

/** "Önceki dönem bakiyesi", "Geçen yıldan", "31.12.2025 bakiyesi", "Nakil": nothing but what stood there before. */
export const FORMER_BALANCE = new RegExp(
  [
    String.raw`^\W*(?=.*(?:\b(?:nakil|nakli)\b|\b(?:yil|donem) ?bas|\b(?:onceki|evvelki|gecen|gecmis) (?:yil|donem)\w*[dt][ae]n\b`,
    String.raw`|\b(?:onceki|evvelki|gecen|gecmis|eski|baslangic|basi|oncesi|20\d\d)\b.*\bbakiye))`,
    '(?:(?:bir|onceki|evvelki|gecen|gecmis|eski|baslangic|oncesi|basi|sonu|cari|hesap|nakil|nakli|yekun|kalan|kaydi|kayit|fisi',
    String.raw`|\d+|(?:ay|yil|donem|bakiye|tutar)\w*)(?:\W+|$))+$`,
  ].join(''),
);

/** A printed ledger also carries balances from month to month: nothing was bought or sold. */
export const isCarriedBalance = (description: string | null): boolean =>
  description !== null && [CARRIED, FORMER_BALANCE].some((words) => words.test(foldChars(description)));
