/*
 * Guards for customer records: they throw when the user or the company may not be used, and
 * otherwise return the row that was read. They build on each other, from module access through the
 * record and its company to the checks needed before a change. Handlers call the narrowest one
 * that fits and go on with its result, so a record is not used before it has been checked.
 */
import { sectionAccess } from '#shared/access/section-access.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById, type VersionedTable } from '../db/history/save.ts';
import { customers } from '../db/schema/index.ts';
import type { CustomerRow } from '../db/stores/musteri/customers.ts';
import type { HandlerContext } from '../router/context.ts';
import { requireActiveCompany } from '../router/guards.ts';
import { assertCompanyNotClosed } from '../sirket/companies/closed-company.ts';
import { CUSTOMERS_DENIED, customerAccessOf } from '../users/customer-access.ts';

/**
 * Lists just what the check needs, so code without a full handler context can call it as well.
 */
type Asker = Pick<HandlerContext, 'db' | 'user'>;
export type CustomerReader = Asker & Pick<HandlerContext, 'assertCompanyAccess'>;

export function assertCustomerAccess(ctx: Asker): void {
  if (!customerAccessOf(ctx).allowed) throw new ZvError('YETKI_YOK', CUSTOMERS_DENIED);
}

const LEDGER_MODULES = ['musteri', 'analiz', 'uyum'] as const;

/**
 * One open module out of the three is enough, since each of them works with the ledger.
 */
export function assertMuavinOkuma({ user }: Asker): void {
  if (!LEDGER_MODULES.some((module) => sectionAccess(user, module).allowed))
    throw new ZvError(
      'YETKI_YOK',
      'Muavini okumak için müşteri, analiz ya da vergi ve uyum modüllerinden biri kullanıcınıza açık olmalıdır.',
    );
}

/** A record that a call names by its id alone. */
export function requireRecord<T extends VersionedTable>(
  ctx: Asker,
  table: T,
  id: string,
  subject: string,
): T['$inferSelect'] {
  // Comes before the lookup, so a user without access gets the same refusal whether or not the id
  // exists.
  assertCustomerAccess(ctx);
  const row = findById(ctx, table, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  return row;
}

export function requireCustomer(ctx: CustomerReader, id: string): CustomerRow {
  // The company is known from the row alone, so its check has to follow the read.
  const customer = requireRecord(ctx, customers, id, 'Müşteri dosyası');
  ctx.assertCompanyAccess(customer.companyId);
  return customer;
}

/** The call names no company, so the router hasn't seen whether it is closed or archived. */
export function requireWritableCustomer(ctx: CustomerReader, id: string): CustomerRow {
  const customer = requireCustomer(ctx, id);
  requireActiveCompany(ctx, customer.companyId);
  assertCompanyNotClosed(ctx.db, customer.companyId);
  return customer;
}

/** A record that belongs to a company and is about to change. */
export function assertWritableCompany(ctx: HandlerContext, companyId: string): void {
  // Access first: a user from outside is refused before the company's status can show in a
  // message.
  ctx.assertCompanyAccess(companyId);
  requireActiveCompany(ctx, companyId);
  assertCompanyNotClosed(ctx.db, companyId);
}

/** The customer that a form of the company names in `path`. */
export function requireCompanyCustomer(ctx: Asker, id: string, companyId: string, path: string): CustomerRow {
  // A missing customer and one of another company get the same message, attached to the form
  // field. Access to `companyId` itself is for the caller to check.
  const customer = findById(ctx, customers, id);
  if (!customer || customer.companyId !== companyId)
    throw fieldError(
      path,
      bulunamadiIletisi('Seçilen müşteri bu şirkette', 'Listeden geçerli bir kayıt seçin.'),
    );
  return customer;
}
