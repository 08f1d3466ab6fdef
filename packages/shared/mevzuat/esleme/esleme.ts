// A mapping ties an article of a law to something in the program that rests on it.
import { compareText } from '../../text/folding.ts';
import { type DayanakAtfi, dayanaktanAtiflar } from './dayanak.ts';

export interface EslemeKimligi {
  belgeTur: string;
  belgeNo: string;
  /** None, or empty as stored, for the whole text. */
  maddeAnahtari: string | null;
}

/** A change card or a changed article. */
export interface DegisenMadde {
  hedefTur: string | null;
  hedefNo: string | null;
  maddeAnahtari: string | null;
}

/** `belge`: which article changed isn't known. */
export type EslesmeDuzeyi = 'madde' | 'belge';

/** Groups mappings and changes by their document; none for a change whose document isn't known. */
export const belgeAnahtari = (tur: string, no: string): string => `${tur}|${no}`;
export const degisenBelge = ({ hedefTur, hedefNo }: Omit<DegisenMadde, 'maddeAnahtari'>): string | null =>
  hedefTur && hedefNo
    ? // Of all else that a card names by a number, only decisions have one.
      belgeAnahtari(hedefTur === 'diger' ? 'cb_karari' : hedefTur, hedefNo)
    : null;

/** Whether a mapping of the changed document concerns the article; none when it is known to be another one. */
export function maddeyeUyar(
  { maddeAnahtari: mapped }: Pick<EslemeKimligi, 'maddeAnahtari'>,
  changed: string | null,
): EslesmeDuzeyi | null {
  if (!mapped) return 'madde';
  if (!changed) return 'belge';
  return changed === mapped ? 'madde' : null;
}

export const eslemeKartaUyar = (mapping: EslemeKimligi, change: DegisenMadde): EslesmeDuzeyi | null =>
  degisenBelge(change) === belgeAnahtari(mapping.belgeTur, mapping.belgeNo)
    ? maddeyeUyar(mapping, change.maddeAnahtari)
    : null;

/** "AKV_*" covers every code that begins so. */
export const kodEslesir = (mappingCode: string, code: string): boolean =>
  mappingCode.endsWith('*') ? code.startsWith(mappingCode.slice(0, -1)) : code === mappingCode;

export interface EslemeOnerisi extends Omit<DayanakAtfi, 'fikra'> {
  hedefTur: 'parametre';
  hedefKod: string;
  hedefAd: string;
  dayanak: string;
}

const LONGEST_BASIS = 200;
const dayanagiKisalt = (basis: string): string =>
  basis.length > LONGEST_BASIS ? `${basis.slice(0, LONGEST_BASIS - 1).trimEnd()}…` : basis;

const byPlace = (a: EslemeOnerisi, b: EslemeOnerisi): number =>
  Number(a.belgeNo) - Number(b.belgeNo) ||
  compareText(a.maddeAnahtari ?? '', b.maddeAnahtari ?? '') ||
  compareText(a.hedefKod, b.hedefKod);

/** Mappings that the legal values' own bases call for and that nobody has made yet. */
export function eslemeOnerileri(
  parameters: readonly { code: string; name: string; basis: string }[],
  mappings: readonly (EslemeKimligi & { hedefTur: string; hedefKod: string })[],
): EslemeOnerisi[] {
  const known = Map.groupBy(
    mappings.filter(({ hedefTur }) => hedefTur === 'parametre'),
    ({ belgeTur, belgeNo, maddeAnahtari }) => `${belgeTur}:${belgeNo}|${maddeAnahtari ?? ''}`,
  );
  const firstOfCode = new Map(parameters.toReversed().map((parameter) => [parameter.code, parameter]));
  return [...firstOfCode.values()]
    .flatMap(({ code, name, basis }) =>
      dayanaktanAtiflar(basis)
        .filter(
          ({ belgeTur, belgeNo, maddeAnahtari }) =>
            !known
              .get(`${belgeTur}:${belgeNo}|${maddeAnahtari ?? ''}`)
              ?.some(({ hedefKod }) => kodEslesir(hedefKod, code)),
        )
        .map(
          ({ fikra: _, ...citation }): EslemeOnerisi => ({
            ...citation,
            hedefTur: 'parametre',
            hedefKod: code,
            hedefAd: name,
            dayanak: dayanagiKisalt(basis),
          }),
        ),
    )
    .sort(byPlace);
}
