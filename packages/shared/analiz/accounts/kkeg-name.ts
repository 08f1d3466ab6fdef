import { foldChars } from '../../text/folding.ts';

/** "K.K.E.G.", "Kan. Kab. Edilmeyen Gid.", "%30 kabul edilmeyen" */
const NOT_ACCEPTED =
  /kanunen kabul edilmeyen|\bkab\w*\W{1,2}edilme\w*\W{1,2}gid|\bk\W?k\W?e\W?g\b|(?:\bgider\w*|\bvergi\w*|%\W?\d+|\d+\W?%)\W+(?:olarak )?kabul edilmeyen/;
const SPENT = '(?:gider|harcama|masraf)';
/** Without papers (VUK md. 227) or for a partner himself (KVK md. 11/1-c). */
const REFUSED = new RegExp(`\\b(?:(?:belge|fatura|evrak)siz|sahsi|kisisel|ortak\\w* (?:ait )?ozel) ${SPENT}`);
/** What a limit leaves of a cost, unlike that which is subject to it (KVK md. 11/1-i, GVK md. 40/5). */
const RESTRICTED = /\bkisitla\w*(?!\w| (?:tabi|kapsam|disi|haric|olmayan))/;
/** Many keep the two parts of a passenger car's costs apart: 70 % may be deducted, 30 % may not (GVK md. 40/5). */
const OF_CAR = /\b(?:binek|oto\w*|arac\w*|tasit\w*)\b/;
const percent = (rate: number) => new RegExp(`(?:%|\\byuzde)\\W?${rate}\\b|\\b${rate}\\W?%`);
const [DEDUCTED, BARRED] = [percent(70), percent(30)];

/** Whether an account is named for what may not be deducted. */
export function namesKkeg(accountName: string): boolean {
  const name = foldChars(accountName);
  return (
    NOT_ACCEPTED.test(name) ||
    REFUSED.test(name) ||
    (RESTRICTED.test(name) && !DEDUCTED.test(name)) ||
    (OF_CAR.test(name) && BARRED.test(name))
  );
}
