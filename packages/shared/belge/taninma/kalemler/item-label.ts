import { foldChars } from '../../../text/folding.ts';

/** "A- Hazır Değerler", "1. Kasa", "IV) …", "A Hazır Değerler"; returns print a dot before it. */
const NUMBERING = /^[.·•\s]*(?:(?:[ivx]+|[a-z]|\d{1,2})\s*[-–.·)]\s*|(?:[ivx]+|[a-z])\s+(?=\p{L}{3}))/iu;
const LETTERED = /^[.·•\s]*[A-HJ-UW-Z]\s*[-–.·)]/;

export const isNumbered = (label: string): boolean => NUMBERING.test(label);

/** Statements number their sections in Roman numerals, the groups by letters and the items in digits. */
export const isLettered = (label: string): boolean => LETTERED.test(label);

/** The name of an item as it is printed behind its number. */
export const withoutNumber = (label: string): string => label.replace(NUMBERING, '');

/** Longer texts are notes, no items. */
const LONGEST_LABEL = 200;

/** The words of a printed label without its number and marks, folded. */
export const foldLabel = (label: string): string =>
  label.length > LONGEST_LABEL
    ? ''
    : foldChars(label.trim())
        .replace(NUMBERING, '')
        .replace(/[^a-z]+/g, ' ')
        .trim();

/** "Yurtiçi Satışlar" and "Yurt İçi Satışlar" are the same item, and so are "Devreden KDV" and its name in full. */
export const labelKey = (foldedLabel: string): string =>
  foldedLabel.replaceAll(' ', '').replace('katmadegervergisi', 'kdv');
