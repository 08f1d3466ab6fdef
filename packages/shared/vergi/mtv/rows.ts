// A row reads "1300|309100|5750;4010;…": the upper limit in cm³, that of the value where the tariff has one, the amounts.
import { D, type Decimal } from '../../money/decimal.ts';
import { type MtvTarifesi, mtvSatirKodu } from '../../parametre/mtv-tariffs.ts';
import type { VergiHesap } from '../hesap/context.ts';

export interface MtvSatiri {
  no: number;
  code: string;
  label: string;
  /** None for a row without an upper limit. */
  silindirUst: number | null;
  degerUst: Decimal | null;
  /** By age group. */
  tutarlar: Decimal[];
}

const OPEN = '-';
const NUMBER = /^\d+(\.\d+)?$/;

const fieldsOf = (text: string, separator: string) => text.split(separator).map((field) => field.trim());
const limitOf = (field = OPEN) => (field === OPEN ? null : D(field));

export function satirOku(
  text: string,
  identity: Pick<MtvSatiri, 'no' | 'code' | 'label'>,
  degerli: boolean,
  tutarSayisi: number,
): MtvSatiri | null {
  const limits = fieldsOf(text, '|');
  const amounts = fieldsOf(limits.pop() ?? '', ';');
  if (limits.length !== (degerli ? 2 : 1) || !limits.every((limit) => limit === OPEN || NUMBER.test(limit)))
    return null;
  if (amounts.length !== tutarSayisi || !amounts.every((amount) => NUMBER.test(amount))) return null;
  const silindirUst = limitOf(limits[0])?.toNumber() ?? null;
  return { ...identity, silindirUst, degerUst: limitOf(limits[1]), tutarlar: amounts.map(D) };
}

/** The row counts as used only once it is the one applied. */
export function tarifeSatiri(
  h: VergiHesap,
  { kod, ad, degerli, yasSinirlari }: MtvTarifesi,
  no: number,
): MtvSatiri | null {
  const identity = { no, code: mtvSatirKodu(kod, no), label: `${ad} satır ${no}` };
  const found = h.p.bul(identity.code) ?? h.p.metin(identity.code, identity.label);
  const row = found && satirOku(found.parameter.value, identity, degerli, yasSinirlari.length + 1);
  if (found && !row) h.p.bicimHatasi(identity.code, identity.label);
  return row;
}

/** Tries every row, so that all that are missing or malformed are named at once. */
export function tabloOku(h: VergiHesap, tarife: MtvTarifesi): MtvSatiri[] | null {
  const rows = Array.from({ length: tarife.satirSayisi }, (_, index) => tarifeSatiri(h, tarife, index + 1));
  return rows.every((row) => row !== null) ? rows : null;
}

/** The rows as they read on another day; none where the ledger doesn't hold them all. */
export function gununSatirlari(
  h: VergiHesap,
  { degerli, yasSinirlari }: MtvTarifesi,
  rows: readonly MtvSatiri[],
  day: string,
): MtvSatiri[] | null {
  const read = rows.map(({ no, code, label }) => {
    const found = h.p.bul(code, day);
    return found && satirOku(found.parameter.value, { no, code, label }, degerli, yasSinirlari.length + 1);
  });
  return read.every((row) => row !== null) ? read : null;
}

/** A value above every limit takes the last row. */
export const degerSatiri = (rows: readonly MtvSatiri[], deger: Decimal): MtvSatiri | null =>
  rows.find(({ degerUst }) => !degerUst?.lessThan(deger)) ?? rows.at(-1) ?? null;

/** The rows among which the value chooses. */
export function hacimSatirlari(rows: readonly MtvSatiri[], silindir: number): MtvSatiri[] {
  const first = rows.find(({ silindirUst }) => silindirUst === null || silindirUst >= silindir);
  return rows.filter(({ silindirUst }) => silindirUst === first?.silindirUst);
}

export function silindirEtiketi(rows: readonly MtvSatiri[], { silindirUst: limit }: MtvSatiri): string {
  const below = rows
    .flatMap(({ silindirUst }) => silindirUst ?? [])
    .findLast((other) => limit === null || other < limit);
  if (limit === null) return below === undefined ? 'tüm silindir hacimleri' : `${below + 1} cm³ ve yukarısı`;
  return below === undefined ? `${limit} cm³ ve aşağısı` : `${below + 1} – ${limit} cm³`;
}

/** Up to this power the value chooses among the rows from `ilk` to `son`. */
export interface KwAraligi {
  ust: Decimal | null;
  ilk: number;
  son: number;
}

/** "70:1-3;85:4-6;-:7-8" */
export function kwOku(text: string): KwAraligi[] | null {
  const bands = fieldsOf(text, ';').map((band) => /^(-|\d+(?:\.\d+)?)\s*:\s*(\d+)\s*-\s*(\d+)$/.exec(band));
  if (!bands.every((band) => band !== null)) return null;
  return bands.map(([, ust, ilk, son]) => ({ ust: limitOf(ust), ilk: Number(ilk), son: Number(son) }));
}
