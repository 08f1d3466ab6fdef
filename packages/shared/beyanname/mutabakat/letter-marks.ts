// Lists may mark returned and cancelled invoices by a letter, a code or a yes in a column of its own.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { isReturnPaper } from '../../sheets/paper-names.ts';
import { answerIn, rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import type { MutabakatEslemesi } from './columns.ts';

const CODE = /^(\p{L}([ ./-]?\p{L}){0,3}\.?|\d{1,2}|[+✓✔√☑-]|hayır|false|alacak|giriş|çıkış)$/iu;
const MOST_CODES = 12;

/** Of folded headings. */
const OF_STATE = /\b(durum|statu|onay|gecerli|iptal)/;
const OF_RETURN = /\biade\b/;
/** "İade mi?", but not "İade Adedi" or "KDV İadesi". */
const ASKS_FOR_RETURN = /^(fatura )?iade( mi| edildi( mi)?| fatura\w*( mi)?| durum\w*)?$/;
const ASKS_FOR_VALID = /^(fatura )?(gecerli|aktif)( mi)?$/;
/** "Silindi mi?" */
const asksForVoid = (heading: string) =>
  /^\S+( m[iu])?$/.test(heading) && rowState(heading.replace(/ m[iu]$/, '')) === 'void';
export const OF_TYPE = /\b(tip|tur|nevi|cins|islem|hareket|yon|isaret)|^\w \w$/;
const OF_DOCUMENT = /\b(fatura|belge|evrak|islem|hareket) (tip|tur)/;

/** What the letter "İ" stands beside where it means a return ("S/İ") or a cancelled invoice ("A/İ"). */
const SALES = /^[sanftpm]$/;
const VALID = /^[agnok]$/;
/** Of two sides: "B/A", "S/A", "G/Ç". */
const SIDES = ['ab', 'as', 'cg', '+-', 'alacakborc', 'cikisgiris'];
const OF_SIDES = /^(borc alacak|alacak borc|giris cikis|cikis giris)$/;

type Mark = 'İade' | 'İptal';

/** The few codes that a column has beside its invoices, with how they are written; none where anything else stands in it. */
function codesIn(rows: readonly Row[], column: number, day: number): ReadonlyMap<string, string> {
  const codes = new Map<string, string>();
  for (const row of rows) {
    const text = cellText(row[column]);
    if (!text || !cellText(row[day])) continue;
    if (!CODE.test(text) || codes.size > MOST_CODES) return new Map();
    codes.set(codeOf(text), text);
  }
  return codes;
}
const codeOf = (cell: Cell) => normalizeImportText(cell).replaceAll(' ', '') || cellText(cell);

/** "SİF" beside "SF", "Aİ" beside "A", "KG" beside "KR": codes that only the letter of a return or a credit tells apart. */
const isLikeWithMark = (code: string, other: string): boolean =>
  code !== other &&
  Array.from(code).some(
    (letter, at) =>
      /[ig]/.test(letter) &&
      [at, at + 1].some((from) => other === code.slice(0, at) + other.slice(at, from) + code.slice(at + 1)),
  );

/** The code that marks an invoice under a folded heading; "unclear" where one may do so. */
function markIn(
  heading: string,
  codes: ReadonlyMap<string, string>,
  isInAll: (code: string) => boolean,
): readonly [string, Mark] | 'unclear' | null {
  const others = [...codes.keys()].filter((code) => code !== 'i');
  const areAll = (letters: RegExp) => others.every((code) => letters.test(code));
  // "Şube" or "Seri" names something else.
  const isOpen =
    OF_STATE.test(heading) || OF_RETURN.test(heading) || OF_TYPE.test(heading) || !/[a-z]{4}/.test(heading);
  if (codes.has('i') && isOpen) {
    if (isInAll('i')) return 'unclear';
    if (OF_STATE.test(heading)) return areAll(VALID) ? ['i', 'İptal'] : 'unclear';
    const isOfType = OF_TYPE.test(heading) || OF_RETURN.test(heading);
    return isOfType && areAll(SALES) ? ['i', 'İade'] : 'unclear';
  }
  if (isOpen && others.some((code) => !/^iad/.test(code) && others.some((one) => isLikeWithMark(code, one))))
    return 'unclear';
  const [yes, no] = [true, false].map((answer) => others.find((code) => answerIn(code) === answer));
  if (yes && ASKS_FOR_RETURN.test(heading)) return [yes, 'İade'];
  if (yes && asksForVoid(heading)) return [yes, 'İptal'];
  if (codes.has('r') && OF_STATE.test(heading)) return ['r', 'İptal'];
  if (yes && no && ASKS_FOR_VALID.test(heading)) return [no, 'İptal'];
  // The invoice's own approval, or that of an office that has yet to look at it.
  if (yes && no && /\bonay/.test(heading)) return 'unclear';
  const areSides =
    (OF_TYPE.test(heading) || OF_SIDES.test(heading)) && SIDES.includes(others.toSorted().join(''));
  const areNumbers = OF_DOCUMENT.test(heading) && others.length > 1 && areAll(/^\d/);
  return areSides || areNumbers ? 'unclear' : null;
}

/** The rows with words where a code marks an invoice, and the questions about codes that may do so. */
export async function withMarksInWords(
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
  pause?: () => Promise<unknown>,
): Promise<{ rows: readonly Row[]; mapping: MutabakatEslemesi; doubts: string[] }> {
  const below = rows.slice(headerRow + 1);
  const { tarih, belgeNo, matrah, kdv, toplam, iptal, karsiUnvan } = mapping;
  const marks: { column: number; mark: Mark; isSo: (cell: Cell) => boolean }[] = [];
  const doubts: string[] = [];
  for (const [column, heading] of (rows[headerRow] ?? []).entries()) {
    if ([tarih, belgeNo, matrah, kdv, toplam, iptal, karsiUnvan].includes(column)) continue;
    await pause?.();
    const codes = codesIn(below, column, tarih ?? -1);
    const isInAll = (code: string) =>
      below.every((row) => !cellText(row[tarih ?? -1]) || codeOf(row[column]) === code);
    const found = codes.size ? markIn(normalizeImportText(heading), codes, isInAll) : null;
    if (found === 'unclear')
      doubts.push(
        `“${cellText(heading)}” sütunundaki kodlar (${[...codes.values()].join(', ')}) iade ya da iptal edilen faturaları gösterebilir; hepsi geçerli ve iade olmayan fatura sayıldı.`,
      );
    else if (found) marks.push({ column, mark: found[1], isSo: (cell) => codeOf(cell) === found[0] });
    // Another column may hold the type, such as "e-Arşiv".
    else if (![mapping.tip, mapping.durum].includes(column)) {
      const isOfType = OF_TYPE.test(normalizeImportText(heading));
      const isSo = (cell: Cell) => isReturn(cell, isOfType);
      if (below.some((row) => isSo(row[column]))) marks.push({ column, mark: 'İade', isSo });
    }
  }
  if (!marks.length) return { rows, mapping, doubts };
  const columnOf = (mark: Mark) => marks.find((one) => one.mark === mark)?.column ?? null;
  const [tip, durum] = [mapping.tip ?? columnOf('İade'), mapping.durum ?? columnOf('İptal')];
  const marked = (row: Row, at: number): Row => {
    const own = at > headerRow ? marks.filter(({ column, isSo }) => isSo(row[column])) : [];
    if (!own.length) return row;
    const cells = Array.from(row);
    for (const { mark } of own)
      if (mark === 'İptal') cells[durum ?? -1] = mark;
      else cells[tip ?? -1] = `${cellText(row[tip ?? -1])} ${mark}`;
    return cells;
  };
  return { rows: rows.map(marked), mapping: { ...mapping, tip, durum }, doubts };
}

/** "e-Arşiv İade" is a type, but in other columns it may tell of another invoice. */
const isReturn = (cell: Cell, isOfType: boolean) =>
  isReturnPaper(cell) ||
  (isOfType &&
    typeof cell === 'string' &&
    /[iİ]ad/i.test(cell) &&
    /(?<!\b(kdv|vergi) )\biade( fatura\w*)?$/.test(normalizeImportText(cell)));
