// What a saved calculation gives with the legal values of today.
import type { Basis } from '#shared/money/settled.ts';
import { formatTRY, readDecimal } from '#shared/text/display.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { toSonucDto, type VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { kdvInputSchema } from '#shared/vergi/kdv/inputs.ts';
import { hesaplaKdv } from '#shared/vergi/kdv/kdv.ts';
import { VERGI_PARAMETRE_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import type { TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import { vergiParametreSeti } from './parameters.ts';

/** Whether a legal value of the tool was entered, corrected or withdrawn since. */
export const legalValuesTouched = (db: Db, arac: VergiAraci, since: string): boolean =>
  listLegalParameterVersions(db, { codes: VERGI_PARAMETRE_KODLARI[arac] }).some(
    ({ updatedAt }) => updatedAt > since,
  );

/** By what a result is judged: the amounts that it shows first. */
export const headlinesOf = ({ kalemler }: Pick<VergiSonucDto, 'kalemler'>): Basis =>
  Object.fromEntries(
    kalemler.flatMap(({ label, vurgu, figure: { value, unit } }) =>
      vurgu && unit === 'para' ? [[label, formatTRY(value)]] : [],
    ),
  );

/** A saved VAT at today's rates, with the carry-over that it had; none while no rate was touched. */
export function vatAtTodaysRates(db: Db, row: TaxCalculationRow, sonuc: VergiSonucDto): Basis | null {
  const { data } = kdvInputSchema.safeParse(parseJson(row.inputJson));
  if (!data || !legalValuesTouched(db, 'kdv', row.createdAt)) return null;
  const input = inLira(data);
  const carried = readDecimal(kalemOf(sonuc, 'oncekiDonemDevreden')?.value);
  const today = hesaplaKdv(
    input.mod === 'donem' ? { ...input, oncekiDonemDevreden: carried } : input,
    vergiParametreSeti(db, 'kdv'),
  );
  return headlinesOf(toSonucDto(today, []));
}
