// What the saved check of the whole return has for the lines of an adviser's file.
import { storedAmountsSchema, teblig49SonucSchema } from '#shared/contracts/uyum/teblig49-records.ts';
import { type Basis, storedBasis } from '#shared/money/settled.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import { listTasdikEvaluations, type TasdikEvaluationRow } from '../../db/stores/uyum/tasdik-evaluations.ts';
import type { YmmFileRow, YmmItemRow } from '../../db/stores/uyum/ymm.ts';
import { validCheckOf } from '../teblig49/valid-check.ts';

type OfReturn = Pick<YmmFileRow, 'companyId' | 'year' | 'taxKind'>;

/** The saved check that speaks for each file's return. */
export function lastChecks(db: Db, files: readonly OfReturn[]): (file: OfReturn) => Check | null {
  const companyIds = [...new Set(files.map(({ companyId }) => companyId))];
  const rows = listTasdikEvaluations(db, { companyIds, statuses: ['aktif'] });
  const known = new Map<string, Check | null>();
  return ({ companyId, year, taxKind }) => {
    const key = `${companyId}:${year}:${taxKind}`;
    const row = validCheckOf(rows, { companyId, taxYear: year, taxType: taxKind });
    const check = known.get(key) ?? (row ? new Check(row) : null);
    known.set(key, check);
    return check;
  };
}

export class Check {
  readonly row: TasdikEvaluationRow;
  readonly #amounts: Readonly<Record<string, number>>;

  constructor(row: TasdikEvaluationRow) {
    this.row = row;
    this.#amounts = storedAmountsSchema.safeParse(parseJson(row.inputsJson)).data ?? {};
  }

  /** None for a line that it doesn't name. */
  amountOf(kalemId: string): number | null {
    return this.#amounts[kalemId] ?? null;
  }

  /** The lines for which the return needs a certification report. */
  mustBeCertified(): { id: string; ad: string }[] {
    if (!this.row.tasdikZorunlu) return [];
    const found = teblig49SonucSchema.safeParse(parseWireJson(this.row.resultJson)).data?.sonuc;
    return found
      ? [...found.mustakil, ...found.diger, ...found.uygulamalar].filter(({ zorunlu }) => zorunlu)
      : [];
  }
}

const NAME = "49 No'lu Tebliğ kontrolü";

/** What an item keeps of the check on which it rests. */
export const checkedBasis = (check: Check | null, kalemId: string): Basis =>
  check ? { [NAME]: formatMoneyMinor(check.amountOf(kalemId) ?? 0) } : {};

/** The check's amount where it has changed since the item was saved: a corrected return reaches the file. */
export function recheckedMinor(check: Check | null, item: YmmItemRow): number | null {
  const then = storedBasis(item);
  if (!check || !then) return null;
  const minor = check.amountOf(item.kalemId);
  const before = then[NAME] ?? formatMoneyMinor(0);
  return checkedBasis(check, item.kalemId)[NAME] === before ? null : (minor ?? 0);
}
