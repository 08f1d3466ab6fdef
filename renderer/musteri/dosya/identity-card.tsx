/*
 * Draws one customer's details as a read-only grid of labelled facts. Everything comes from the
 * customer prop; nothing is fetched or kept in state here. Plain values get their placeholder from
 * Fact, while badges, figures and amounts go in as elements that receive the raw value. A closing
 * line joins the opening date, the name of who created the record and the date of the last update.
 */
import type { ReactNode } from 'react';
import { Figure } from '#kit/figures/figure.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { joinFacts } from '../common/actions.tsx';
import { AgeCell, CustomerStatusBadge } from './badges.tsx';

/**
 * Falsy children, such as null or an empty string, give way to EMPTY_VALUE. A React element is
 * truthy even when it draws nothing, so a component passed in here has to handle a missing value
 * itself.
 */
function Fact({ label, wide, children }: { label: string; wide?: boolean; children: ReactNode }) {
  return (
    <div className={wide ? 'col-span-full' : 'min-w-0'}>
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="flex whitespace-pre-line text-sm">{children || EMPTY_VALUE}</dd>
    </div>
  );
}

/**
 * Null alone is marked 'eksik'. An amount of 0 goes on without a status, which keeps a known zero
 * apart from an unknown amount.
 */
const Amount = ({ minor }: { minor: number | null }) => (
  <MoneyCell minor={minor} status={minor === null ? 'eksik' : undefined} />
);

/**
 * The summary and the note span the full width and drop out when empty; the other facts keep their
 * place in the grid whatever their value.
 */
export function IdentityCard({ customer }: { customer: CustomerDetail }) {
  return (
    <section aria-label="Müşteri kimlik kartı" className="grid gap-3 rounded-md border bg-surface p-4">
      <dl className="grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-x-4 gap-y-3">
        <Fact label="Ana firma">{customer.companyName}</Fact>
        <Fact label="Durum">
          <CustomerStatusBadge status={customer.status} />
        </Fact>
        <Fact label="Vergi / T.C. kimlik no">{customer.taxNo}</Fact>
        <Fact label="Segment">{customer.segment}</Fact>
        <Fact label="Firma yaşı">
          <AgeCell age={customer.companyAge} />
        </Fact>
        <Fact label="Çek skoru">{customer.chequeScore}</Fact>
        <Fact label="KKB toplam limit">
          <Amount minor={customer.kkbLimitMinor} />
        </Fact>
        <Fact label="KKB toplam risk">
          <Amount minor={customer.kkbRiskMinor} />
        </Fact>
        <Fact label="KKB doluluğu">
          <Figure value={customer.kkbUtilization} align="left" />
        </Fact>
        <Fact label="Çekli limit öngörüsü">
          <Figure value={customer.chequeLimitForecast} align="left" />
        </Fact>
        <Fact label="Yetkili">{customer.contactName}</Fact>
        <Fact label="Telefon">{customer.phone}</Fact>
        <Fact label="Şehir / Sektör">{joinFacts(customer.city, customer.sector)}</Fact>
        {customer.kkbSummary && (
          <Fact label="KKB özeti" wide>
            {customer.kkbSummary}
          </Fact>
        )}
        {customer.note && (
          <Fact label="Not" wide>
            {customer.note}
          </Fact>
        )}
      </dl>
      <p className="text-muted text-xs">
        {joinFacts(
          `Dosya açılışı ${formatDate(customer.createdAt)}`,
          customer.createdByName,
          `Kart güncelleme ${formatDate(customer.updatedAt)}`,
        )}
      </p>
    </section>
  );
}
