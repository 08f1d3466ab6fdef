/*
 * Defines the rows of the applicability table and the builders that fill them. A row has one cell
 * for each kind of books, and a cell holds a status, a reason and perhaps a screen to use instead.
 * Row files pick the builder that fits what an analysis rests on, then pass its cells to row,
 * which adds the shared note.
 */
import { type BookType, bookTypeSentence } from '../../sirket/companies/book-types.ts';
import type { ApplicabilityStatus } from './status.ts';

/** The screen that serves where an analysis doesn't exist. */
export interface AlternativeScreen {
  path: string;
  title: string;
}

export const ISLETME: AlternativeScreen = { path: '/analiz/isletme-ozeti', title: 'İşletme Hesabı Özeti' };
export const SERBEST: AlternativeScreen = {
  path: '/analiz/serbest-meslek-ozeti',
  title: 'Serbest Meslek Kazanç Özeti',
};

export interface ApplicabilityCell {
  status: ApplicabilityStatus;
  /** Whole sentences. */
  reason: string;
  alternative?: AlternativeScreen;
}

/**
 * A full record, so a new kind of books does not compile until each builder gives it a cell.
 */
export type ApplicabilityCells = Readonly<Record<BookType, ApplicabilityCell>>;

export interface ApplicabilityRow {
  code: string;
  label: string;
  area: 'gosterge' | 'vergi' | 'uyum' | 'denetim' | 'genel_ozet';
  /** The screens that show the item. */
  routes: readonly string[];
  basis: string;
  cells: ApplicabilityCells;
}

const NOTE_BASIS = 'VUK md. 176: defter tutma bakımından tüccarlar ve serbest meslek erbabı';

/**
 * Without a screen the key is left out altogether instead of being set to undefined, as spreading
 * undefined adds nothing.
 */
export const cell = (
  status: ApplicabilityStatus,
  reason: string,
  alternative?: AlternativeScreen,
): ApplicabilityCell => ({ status, reason, ...(alternative && { alternative }) });

/** `basis` follows the note that all rows share. */
export const row = (
  code: string,
  label: string,
  place: Pick<ApplicabilityRow, 'area' | 'routes'>,
  basis: string,
  cells: ApplicabilityCells,
): ApplicabilityRow => ({ code, label, ...place, basis: `${NOTE_BASIS}${basis}`, cells });

export function allTypes(reason: string): ApplicabilityCells {
  // All four keys share this one object, so it must not be changed in place.
  const applies = cell('uygulanir', reason);
  return { bilanco: applies, isletme: applies, serbest_meslek: applies, basit_usul: applies };
}

/**
 * Cuts the last character whatever it is, so the sentence must end in a single full stop.
 */
const withoutFullStop = (sentence: string) => sentence.slice(0, -1);

/** For what rests on the statements that only a balance-sheet book gives. */
export function balanceSheetOnly(subject: string, why: string): ApplicabilityCells {
  // Joins the sentence about the books to what they lack: for "isletme" it runs "Bu mükellef
  // işletme hesabı esasına göre defter tutar; bilanço ve gelir tablosu düzenlenmez.", followed by
  // the reason and the screen. The arguments must therefore fit the grammar of the template, with
  // why as whole sentences.
  const missing = (bookType: BookType, what: string, instead: string, alternative: AlternativeScreen) =>
    cell(
      'uygulanmaz',
      `${withoutFullStop(bookTypeSentence(bookType))}; ${what} düzenlenmez. ${why} Yerine ${instead} kullanılır.`,
      alternative,
    );
  // Not used for the simple method below, whose text names the balance sheet alone.
  const statements = 'bilanço ve gelir tablosu';
  return {
    bilanco: cell('uygulanir', `${subject} bilanço esasında mizandan üretilen mali tablolara dayanır.`),
    isletme: missing('isletme', statements, ISLETME.title, ISLETME),
    serbest_meslek: missing('serbest_meslek', statements, SERBEST.title, SERBEST),
    basit_usul: missing('basit_usul', 'bilanço', `hesap özeti (${ISLETME.title} ekranı)`, ISLETME),
  };
}

/** For what rests on the equity. */
export function equityOnly(bilancoReason: string, why: string): ApplicabilityCells {
  // No screen is passed, so the result offers no alternative, unlike in balanceSheetOnly.
  const missing = (bookType: BookType) => cell('uygulanmaz', `${bookTypeSentence(bookType)} ${why}`);
  return {
    bilanco: cell('uygulanir', bilancoReason),
    isletme: missing('isletme'),
    serbest_meslek: missing('serbest_meslek'),
    basit_usul: missing('basit_usul'),
  };
}

/** For what other books get from figures that are typed in by hand. */
export const partialOutsideBalance = (bilancoReason: string, partialReason: string): ApplicabilityCells => ({
  bilanco: cell('uygulanir', bilancoReason),
  isletme: cell('kismen', partialReason, ISLETME),
  serbest_meslek: cell('kismen', partialReason, SERBEST),
  basit_usul: cell('kismen', partialReason, ISLETME),
});
