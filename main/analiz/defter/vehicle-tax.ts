import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { MTV_TARIFELERI, type MtvTarifesi, mtvSatirKodlari } from '#shared/parametre/mtv-tariffs.ts';
import { type ParameterSet, resolveParameter } from '#shared/parametre/versions.ts';

/** It is paid in two halves. */
const HALVES = 2;

/** Tells by its amount whether a tax was paid for a car, or for a van, a lorry or a bus: no amount stands in both tariffs. */
export function vehicleTaxReader(
  parameters: ParameterSet,
): (entry: BookEngineEntry) => 'car' | 'larger' | null {
  const amountsOf = (day: string, ...tariffs: readonly MtvTarifesi[]) =>
    tariffs.flatMap(mtvSatirKodlari).flatMap((code) => {
      const [amounts = ''] = resolveParameter(parameters, code, day)?.value.split('|').slice(-1) ?? [];
      return amounts.split(';').flatMap((amount) => [Number(amount), Number(amount) / HALVES]);
    });
  const { I, IA, II } = MTV_TARIFELERI;
  return ({ amount, date }) => {
    const paid = amount.toNumber();
    if (amountsOf(date, I, IA).includes(paid)) return 'car';
    return amountsOf(date, II).includes(paid) ? 'larger' : null;
  };
}
