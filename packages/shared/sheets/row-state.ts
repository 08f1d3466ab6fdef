// Lists say in a column of their own what became of each payment or debt.
import { isTicked, normalizeImportText } from './list-cells.ts';
import type { Cell } from './sheet.ts';
import { VOID } from './void-rows.ts';

/**
 * - `void`: nothing came of it.
 * - `waiting`: nothing has moved yet, and it is still owed.
 * - `accepted`: an order was carried out; a debt stands.
 * - `done`: the money has moved, and nothing is owed.
 * - `unknown`: words that may mean any of these.
 */
export type RowState = 'void' | 'waiting' | 'accepted' | 'done' | 'unknown';

/** Of headings, folded. */
export const STATE_HEADING = /\b(durum|durumu|statu|statusu|status|sonuc|sonucu)$/;

const NOT_SO = /\b(degil|(?<!tahsil )edilme(di|mis)|olma(di|mis)|yok)$/;
/** "Gecikmeli ödendi" was paid all the same, "Tahsilat yapılmadı" wasn't. */
const HOW =
  /^((tam|tamamen|gec|gecikmeli|gununde|zamaninda|vadesinde|erken|otomatik|hesaptan|hesaba|henuz|daha|hala|para(si)?|tahsilati?|odeme(si)?|islem) )+(?=(oden|tahsil|yapil|tamamlan|gerceklesti|basari|bekl|gel(di|me|ecek)|yat(ti|ma|acak|iril)|gec(ti|me|ecek)))/;
const STATES: readonly (readonly [RowState, RegExp])[] = [
  [
    'void',
    /^(iptal(?! talebi)|geri cekil(di|mis)|iade|redd?(edil(di|mis))?|ret|sil(indi|inmis)|basarisiz|hata(li)?|gerceklesme(di|mis)|gerceklestirileme(di|mis)|geri (cevrildi|dondu|gonderildi|odendi)|donen|yetersiz (bakiye|limit)|suresi (doldu|dolmus|gecti)|gecersiz|expired|cancell?ed|failed|rejected|returned|refunded|void)\b/,
  ],
  [
    'waiting',
    /^((onay(da)?|islem|odeme|takas|provizyon)? ?(bekl\w+|beklemede)|provizyon(da)?|bloke(li|de)?|planla\w+|ileri tarihli|askida|kesinlesme(di|mis)|oden(me(di|mis)|ecek)|tahsil edil(medi|memis|ecek)|(yapil|yatiril|kapan|kapatil|tamamlan|yat)(ma(di|mis)|acak)|(gel|gec)(me(di|mis)|ecek)|gecik\w+|vadesi (gecti|gecmis|gelmedi|gelmemis)|acik|islemde|isleniyor|hazirlaniyor|pending|open|unpaid|overdue|scheduled)\b/,
  ],
  [
    'done',
    /^((tamami )?oden(di|mis)|(yapil|yatiril)(di|mis)|(gel|yat)(di|ti|mis)|gecti|tahsil (edil(di|mis)|oldu)|kapa(li|ndi|nmis|tildi|tilmis)|gerceklesti\w*|gerceklesen|gerceklesmis|tamam(landi|lanmis)?|basari(li|yla)|transfer edildi|hesaba (gecti|alindi)|paid|settled|closed|completed?|success(ful)?|ok|mahsup(las(ti|mis))?(?! edil(ecek|me)))\b/,
  ],
  [
    'accepted',
    /^(onay(li|landi|lanmis)|aktif|gecerli|normal|kabul (edildi)?|islendi|gonderildi|iletildi|yuklendi|approved|accepted|active)\b/,
  ],
];

/** None for an empty cell. */
export function rowState(cell: Cell): RowState | null {
  // "51 - Yetersiz Bakiye", "Ödenmiştir"
  const text = normalizeImportText(cell)
    .replace(/^\d+ /, '')
    .replace(/(?<=m[iu]s)t[iu]r\b/, '')
    .replace(HOW, '')
    // "Ödenemedi" isn't paid either.
    .replace(/(?<=(oden|edil))e(?=me(di|mis))|(?<=(yapil|yatiril|kapatil|tamamlan))a(?=ma(di|mis))/, '');
  if (!text) return null;
  if (VOID.test(text)) return 'void';
  const state = STATES.find(([, words]) => words.test(text))?.[0] ?? 'unknown';
  return !NOT_SO.test(text) ? state : state === 'void' ? 'accepted' : 'unknown';
}

const FAILED =
  /^(\d+ )?(basarisiz|hata(li)?|gerceklesme(di|mis)|gerceklestirileme(di|mis)|yetersiz (bakiye|limit)|failed)\b/;

/** Whether a payment was tried in vain: nothing came of it, but what it was for is still owed. */
export const hasFailed = (cell: Cell): boolean => FAILED.test(normalizeImportText(cell));

/** In a column that asks: "Evet", "X", "✓", "H", "0"; none where a cell answers nothing. */
export function answerIn(cell: Cell): boolean | null {
  const text = normalizeImportText(cell);
  if (/^(e|evet|x|1|true|yes)$/.test(text) || isTicked(cell)) return true;
  return /^(h|hayir|0|false|no)$/.test(text) ? false : null;
}

/** Whether a heading asks for something that ends a payment or a debt: "Ödendi mi?", "İptal". */
export function asksForEnd(heading: Cell): boolean {
  const asked = normalizeImportText(heading).replace(/ m[iu]$/, '');
  return /^\S+( edildi)?$/.test(asked) && ['void', 'done'].includes(rowState(asked) ?? '');
}
