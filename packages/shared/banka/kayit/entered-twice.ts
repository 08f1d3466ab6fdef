// Records beside the loans that two people may have entered.
import { type Doubted, isNear, mayEqual, repeatedIn, withDoubts } from '../../data/repeated.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { serialKey, valueKey } from '../../text/folding.ts';
import { mayBeSameParty, partyKey } from '../../text/party-key.ts';
import { COLLATERAL_TYPE_LABELS, type CollateralType, costTypeLabel, labelOf } from './vocabulary.ts';

/**
 * The fields that the comparison reads. Callers may pass richer rows, since the generic Row keeps
 * their own type.
 */
interface Collateral {
  companyId: string;
  collateralType: CollateralType;
  bankId: string | null;
  bankNameText: string | null;
  amountMinor: number;
  currency: string;
  documentNo: string | null;
  counterparty: string | null;
  startDate: string | null;
  maturityDate: string | null;
  propertyDesc: string | null;
  linkedProductId: string | null;
  status: string;
}

/**
 * A date that is missing on either side can't tell two records apart, so it doesn't stop the
 * doubt.
 */
const mayBeNear = (a: string | null, b: string | null) => !a || !b || isNear(a, b);
/**
 * Numbers are compared by their serialKey; a missing or empty one goes to mayEqual as it is.
 */
const sameSerial = (a: string | null, b: string | null) => mayEqual(a && serialKey(a), b && serialKey(b));

/**
 * Only rows with the status 'aktif' are compared, so archiving one of a pair, as the message asks,
 * takes it out of the comparison. The full list still goes to withDoubts.
 */
export const withDoubtfulCollaterals = <Row extends Collateral>(rows: readonly Row[]): (Row & Doubted)[] =>
  withDoubts(
    rows,
    repeatedIn<Row>(
      rows.filter(({ status }) => status === 'aktif'),
      {
        // The key takes only fields that are never null. The bank and the other details may be
        // missing on one of two records, so they are left to isSame.
        keyOf: ({ companyId, collateralType, currency }) => `${companyId}:${collateralType}:${currency}`,
        amountsOf: ({ amountMinor }) => [amountMinor],
        // All of these have to hold: a single detail that tells the two apart ends the doubt. The
        // bank is compared both by id and by name, as a record may have it in either form.
        isSame: (a, b) =>
          mayEqual(a.bankId, b.bankId) &&
          mayBeSameParty(a.bankNameText, b.bankNameText) &&
          sameSerial(a.documentNo, b.documentNo) &&
          mayBeSameParty(a.counterparty, b.counterparty) &&
          mayEqual(partyKey(a.propertyDesc), partyKey(b.propertyDesc)) &&
          mayEqual(a.linkedProductId, b.linkedProductId) &&
          mayBeNear(a.startDate, b.startDate) &&
          mayBeNear(a.maturityDate, b.maturityDate),
      },
    ),
    ({ row }) =>
      `${formatMoneyMinor(row.amountMinor, row.currency)} tutarında birbirinin aynı görünen teminatlar var (${labelOf(COLLATERAL_TYPE_LABELS, row.collateralType)}). Aynı teminat iki kez girildiyse birini arşive alın, ayrıysa ikisine de belge numarasını yazın.`,
  );

interface Commission {
  companyId: string;
  bankId: string;
  currency: string;
  year: number;
  month: number;
  amountMinor: number;
  description: string | null;
  status: string;
}

export const withDoubtfulCommissions = <Row extends Commission>(rows: readonly Row[]): (Row & Doubted)[] =>
  withDoubts(
    rows,
    repeatedIn<Row>(
      rows.filter(({ status }) => status === 'aktif'),
      {
        // Bank, year and month are required here, unlike a collateral's bank and dates, and can
        // therefore be part of the key.
        keyOf: (row) => [row.companyId, row.bankId, row.currency, row.year, row.month].join(':'),
        amountsOf: ({ amountMinor }) => [amountMinor],
        // The description is the only detail left that can tell two equal commissions of a month
        // apart, hence the advice in the message to write one.
        isSame: (a, b) => mayEqual(valueKey(a.description), valueKey(b.description)),
      },
    ),
    ({ row }) =>
      `Aynı bankanın aynı ayı için ${formatMoneyMinor(row.amountMinor, row.currency)} komisyon iki kez girilmiş görünüyor. Öyleyse birini arşive alın, ayrıysa ikisine de açıklama yazın.`,
  );

interface Cost {
  companyId: string;
  bankId: string;
  costType: string;
  costDate: string;
  currency: string;
  agreedMinor: number;
  chargedMinor: number;
  statementRef: string | null;
  linkedProductId: string | null;
  status: string;
}

export const withDoubtfulCosts = <Row extends Cost>(rows: readonly Row[]): (Row & Doubted)[] =>
  withDoubts(
    rows,
    repeatedIn<Row>(
      rows.filter(({ status }) => status === 'aktif'),
      {
        // The day has to match exactly, whereas the dates of collaterals need only be near each
        // other.
        keyOf: (row) => [row.companyId, row.bankId, row.costType, row.currency, row.costDate].join(':'),
        // The amount charged is compared, not the one agreed: two costs with the same agreed
        // amount but different charges aren't taken for repeats.
        amountsOf: ({ chargedMinor }) => [chargedMinor],
        isSame: (a, b) =>
          sameSerial(a.statementRef, b.statementRef) && mayEqual(a.linkedProductId, b.linkedProductId),
      },
    ),
    ({ row }) =>
      `Aynı günün ${costTypeLabel(row.costType)} maliyeti (${formatMoneyMinor(row.chargedMinor, row.currency)}) birden çok kez kayıtlı. İki kez girildiyse birini arşive alın, ayrıysa ikisine de ekstre referansını yazın.`,
  );
