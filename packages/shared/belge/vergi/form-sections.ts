import { type TextLine, tutarSatirdan } from '../taninma/beyanname/text-lines.ts';

/** The sections of the forms themselves. */
const SECTION =
  /^(matrah( ve vergi bildirimi)?|vergi bildirimi|tahakkuka esas icmal cetveli|indirimler|sonuc hesaplari|diger bilgiler)$/;
/** What follows a form: lists and details whose totals leave out what stands elsewhere. */
const ANNEX = /\bait bildirim\b|\bdetayi$|\blistesi$|^ek(ler)?$|^bilanco\b|^gelir tablosu\b/;

/** Sections that no annex has: with them the form goes on. */
const GOES_ON = /^(indirimler|sonuc hesaplari|tahakkuka esas icmal cetveli)$/;

/** The lines of a return's own form, without its annexes; the title of some forms is worded like an annex. */
export function formOf(lines: readonly TextLine[]): readonly TextLine[] {
  const begin = lines.findIndex(tutarSatirdan);
  let isAnnex = false;
  return lines.filter((line, index) => {
    if (GOES_ON.test(line.text)) isAnnex = false;
    else if (begin >= 0 && index > begin && ANNEX.test(line.text) && !tutarSatirdan(line)) isAnnex = true;
    return !isAnnex;
  });
}

/** The lines below a section's heading; none where the form doesn't print it. */
export function sectionOf(form: readonly TextLine[], heading: RegExp): readonly TextLine[] | null {
  const begin = form.findIndex(({ text }) => heading.test(text));
  if (begin < 0) return null;
  const below = form.slice(begin + 1);
  const end = below.findIndex(({ text }) => SECTION.test(text));
  return end < 0 ? below : below.slice(0, end);
}
