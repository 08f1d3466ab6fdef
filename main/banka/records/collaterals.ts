// Collaterals, the policies that cover them, and suretyships.
import { collateralGaps } from '#shared/banka/kayit/rules.ts';
import { COLLATERAL_STATUSES, GUARANTEE_STATUSES, PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { productLabel } from '#shared/banka/kredi/product.ts';
import {
  collateralContracts,
  guaranteeContracts,
  insuranceContracts,
} from '#shared/contracts/banka/collaterals.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Db } from '../../db/connection.ts';
import { collaterals, guaranteeReturns, insurances, products } from '../../db/schema/index.ts';
import {
  type GuaranteeRow,
  listCollaterals,
  listGuarantees,
  listInsurances,
} from '../../db/stores/banka/collaterals.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import type { Router } from '../../router/router.ts';
import { loadLabeler } from '../risk/risk-data.ts';
import { assertBank, assertLink } from './references.ts';
import { listFilter, recordWriter } from './writer.ts';

export function registerCollateralServices(router: Router): void {
  router.handle(collateralContracts.list, (input, ctx) =>
    listCollaterals(ctx.db, listFilter(ctx, input, COLLATERAL_STATUSES)),
  );
  router.handle(collateralContracts.create, collateralWriter.create);
  router.handle(collateralContracts.update, collateralWriter.update);
  router.handle(collateralContracts.setStatus, collateralWriter.setStatus);
  router.handle(insuranceContracts.list, (input, ctx) =>
    listInsurances(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
  );
  router.handle(insuranceContracts.create, insuranceWriter.create);
  router.handle(insuranceContracts.update, insuranceWriter.update);
  router.handle(insuranceContracts.setStatus, insuranceWriter.setStatus);
  // A guarantee row holds just the id of its product, so the list adds the product's label and
  // status. The write handlers below answer with what the writer returns.
  router.handle(guaranteeContracts.list, (input, ctx) =>
    guaranteeDto(ctx.db, listGuarantees(ctx.db, listFilter(ctx, input, GUARANTEE_STATUSES))),
  );
  router.handle(guaranteeContracts.create, guaranteeWriter.create);
  router.handle(guaranteeContracts.update, guaranteeWriter.update);
  router.handle(guaranteeContracts.setStatus, guaranteeWriter.setStatus);
}

const collateralWriter = recordWriter({
  table: collaterals,
  subject: 'Teminat kaydı',
  open: ['aktif'],
  // The checks stop at the first failure, so their order decides which field the user is sent to.
  // What this returns is laid over the values before they are saved.
  check(ctx, values, stored) {
    const { startDate, maturityDate } = values;
    const gaps = collateralGaps(values);
    // The missing bank is reported before assertBank looks at the reference, the missing
    // counterparty only after it.
    if (gaps.bankId) throw fieldError('bankId', gaps.bankId);
    assertBank(ctx, values, stored);
    if (gaps.counterparty) throw fieldError('counterparty', gaps.counterparty);
    // Applies only when both dates are given. They are compared as ISO text, where the order of
    // characters is the order of days; a maturity on the start day itself passes.
    if (startDate && maturityDate && maturityDate < startDate)
      throw fieldError('maturityDate', 'Vade, alış tarihinden önce olamaz.');
    assertLink(ctx, values, 'linkedProductId', products, 'Bağlanacak kredi bu şirkette');
    // The three property fields belong to an 'ipotek' alone. For another type they are cleared,
    // whatever was sent: a 'rehin' with appraisalMinor 9 is stored with null. Changing the type of
    // an existing record clears them as well.
    return values.collateralType === 'ipotek'
      ? {}
      : { appraisalMinor: null, mortgageDegree: null, propertyDesc: null };
  },
});

const insuranceWriter = recordWriter({
  table: insurances,
  subject: 'Sigorta poliçesi',
  open: ['aktif'],
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    // Neither date is tested for absence here, unlike in collaterals. A policy that starts and
    // ends on the same day passes.
    if (values.endDate < values.startDate)
      throw fieldError('endDate', 'Poliçe bitişi, başlangıcından önce olamaz.');
    assertLink(ctx, values, 'linkedCollateralId', collaterals, 'Bağlanacak teminat bu şirkette');
  },
});

const guaranteeWriter = recordWriter({
  table: guaranteeReturns,
  subject: 'Kefalet kaydı',
  open: ['iade_bekliyor', 'alindi'],
  // The product link is the only thing checked; a guarantee names no bank of its own in this
  // check, so assertBank isn't called.
  check(ctx, values): undefined {
    assertLink(ctx, values, 'productId', products, 'Kefaletin bağlanacağı kredi bu şirkette');
  },
});

function guaranteeDto(db: Db, rows: readonly GuaranteeRow[]) {
  const labeler = loadLabeler(db);
  // Fetches the products of all rows in one query and indexes them by id, instead of asking once
  // per row. Several guarantees for one product share its entry.
  const credits = new Map(
    listProducts(db, { ids: rows.map((row) => row.productId) }).map((one) => [one.id, one]),
  );
  return rows.map((row) => {
    // A product that isn't found leaves label and status null; the guarantee itself stays in the
    // list.
    const credit = credits.get(row.productId);
    return {
      ...row,
      productLabel: credit ? productLabel(credit, labeler) : null,
      productStatus: credit?.status ?? null,
    };
  });
}
