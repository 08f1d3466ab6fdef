// What a company's books hold of its passenger cars, of which the law refuses a part (GVK md. 40/5, MTVK md. 14).

import { lowersNoProfit } from '#shared/analiz/defter/fines.ts';
import {
  BURNT_ELSEWHERE,
  namesCar,
  namesCarsRent,
  namesLargerVehicle,
  OPERATES_CARS,
} from '#shared/analiz/defter/larger-vehicles.ts';
import { PASSENGER_CAR_COSTS_CODE } from '#shared/analiz/defter/parameters.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { isVatInLira, VAT_RATES } from '#shared/sheets/vat-rates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import { DRIVES_LARGER, RENTS_CARS, TRADES_IN_CARS } from '../../analiz/defter/car-notes.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { costsHeldOn, linesUnder, type MizanSatiri, refusedOfYear, VEHICLES_ACCOUNT } from './analysis.ts';

/** "Araç yakıt gideri", "Otopark", but not "Aracılık" and "Araç gereç". */
const OF_VEHICLE =
  /\b(?:(?:akar)?yakit\w*|benzin|mazot|motorin|hgs|ogs|kasko|otopark|binek|oto|otomobil\w*|araba\w*|arac(?:lar\w*|in)?(?! gerec)|tasit\w*)\b/;
/** Rent and depreciation have limits of their own. */
const OF_OTHER_LIMITS = /\b(?:kira|amortisman)/;

const isOfVehicle = ({ ad }: MizanSatiri): boolean => OF_VEHICLE.test(normalizeImportText(ad));
const isTax = ({ ad }: MizanSatiri): boolean => taxesNamedIn(ad).has('mtv');

/** The costs of class 7, which class 63 repeats once they are reflected. */
export function costsAmong(lines: readonly MizanSatiri[]): MizanSatiri[] {
  const costs = linesUnder(lines, '7');
  return costs.length ? costs : linesUnder(lines, '63');
}

/** Each voucher rounds its part. */
const ROUNDED = 5;

/** Whether an account of what may not be deducted holds just the rest of a whole cost, perhaps with its VAT (KDVK md. 30/d). */
const isRestOf = (refused: readonly MizanSatiri[], whole: Decimal, rate: Decimal): boolean => {
  const rest = whole.times(ONE.minus(rate));
  return (
    rest.gt(ROUNDED) &&
    refused.some(
      ({ net }) =>
        net.minus(rest).abs().lte(ROUNDED) || isVatInLira(net.minus(rest), rest, VAT_RATES, ROUNDED),
    )
  );
};

/** Tells of passenger cars' costs that the accounts of what may not be deducted lack; which vehicle it is, the user knows. */
export function carCostsBeside(
  db: Db,
  naceCode: string | null,
  { periodEnd }: { periodEnd: string },
  lines: readonly MizanSatiri[],
): string | null {
  const trade = naceCode?.replace(/\D/g, '') ?? '';
  if (RENTS_CARS.test(trade)) return null;
  const refused = refusedOfYear(lines);
  const isRefused = ({ kod }: MizanSatiri) => refused.some((line) => line.kod === kod);
  const costs = costsAmong(lines).filter((line) => !isRefused(line) && !namesLargerVehicle(line.ad));
  const owned = linesUnder(lines, VEHICLES_ACCOUNT).filter(({ net }) => net.gt(0));
  const mayDriveCar =
    owned.some(({ ad }) => !namesLargerVehicle(ad)) ||
    costs.some(({ ad }) => namesCar(ad) || namesCarsRent(ad));
  if (!mayDriveCar) return null;
  const isOwnCar = ({ ad }: MizanSatiri) =>
    namesCar(ad) || !(DRIVES_LARGER.test(trade) || TRADES_IN_CARS.test(trade));
  const running = costs.filter(
    (line) =>
      isOfVehicle(line) &&
      !isTax(line) &&
      isOwnCar(line) &&
      ![OF_OTHER_LIMITS, BURNT_ELSEWHERE].some((words) => words.test(normalizeImportText(line.ad))),
  );
  const isParted =
    OPERATES_CARS.test(trade) ||
    refused.some((line) => isOfVehicle(line) && !isTax(line) && !lowersNoProfit(line.ad));
  const rate = parameterDecimal(
    resolveParameter(
      legalParameterSet(db).set,
      PASSENGER_CAR_COSTS_CODE,
      lawDayOf(Number(periodEnd.slice(0, 4))),
    ),
  );
  const isHeld = (some: readonly MizanSatiri[]) =>
    rate !== null && isRestOf(refused, costsHeldOn(lines, some).div(rate), rate);
  const ofRunning =
    isParted || isHeld(running)
      ? ZERO
      : costsHeldOn(
          lines,
          running.filter((line) => !isHeld([line])),
        );
  const ofTax = costsHeldOn(
    lines,
    costs.filter((line) => isTax(line) && isOwnCar(line)),
  );
  const part = ofTax.plus(rate ? ofRunning.times(ONE.minus(rate)) : ZERO);
  if (!part.gt(0)) return null;
  const costsOfCar = [
    ofRunning.gt(0) && `taşıt giderleri (${formatTRY(ofRunning)})`,
    ofTax.gt(0) && `motorlu taşıtlar vergisi (${formatTRY(ofTax)})`,
  ];
  return `${capitalized(costsOfCar.filter(Boolean).join(' ve '))} binek otomobilinse ${formatTRY(part)} gider yazılamaz (GVK md. 40/5, MTVK md. 14). KKEG önerilerinde ayrıca görünmüyor; içlerinde değilse ekleyin.`;
}
