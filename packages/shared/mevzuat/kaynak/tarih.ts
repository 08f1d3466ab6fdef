import { isoTarih } from '../gazete/belge/yazim.ts';

/** The first "13/10/1983" or "13.10.1983" of a text; none when there is no such day. */
export function trTarihiIso(text: string | null | undefined): string | null {
  const [, day, month, year] = /(\d{1,2})[/.](\d{1,2})[/.](\d{4})/.exec(text ?? '') ?? [];
  return day && month && year ? isoTarih(day, month, year) : null;
}
