/*
 * Shows one company's promises together with a summary and the amounts that enter the cash plan.
 * The list state, the add button and the tables all come from a single usePromiseList call, so
 * header, totals and table read the same query result.
 */
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { CompanyGate, CustomerHeader } from '../common/access-gate.tsx';
import { usePromiseList } from './promise-list.tsx';
import { tahsilatOzetiOlustur } from './texts.ts';

const TITLE = 'Tahsilat planı';

function PlanContent({ companyId }: { companyId: string }) {
  const { list, add, tables } = usePromiseList(companyId);
  const { data } = list;
  // One text per entry, each in its own currency, so amounts in different currencies are never
  // added up. Missing data and an empty list both hide the paragraph below.
  const totals = data?.planToplamlari.map(({ para, tutarMinor }) => formatMoneyMinor(tutarMinor, para));
  return (
    <>
      <CustomerHeader
        title={TITLE}
        description="Kim, hangi gün, ne kadar ödeyeceğini söyledi; sözler 13 haftalık nakit planını besler."
        actions={add}
        ozet={
          data
            ? { girdi: tahsilatOzetiOlustur(data.ozet, data.tutarsizliklar) }
            : list.isPending && { yukleniyor: true }
        }
      />
      {Boolean(totals?.length) && (
        <p className="text-sm">
          {`${formatDate(data?.planSonu)} tarihine kadar plana giren sözler: `}
          <strong className="tabular-nums">{totals?.join(' · ')}</strong>
        </p>
      )}
      {tables}
    </>
  );
}

export const CollectionPlanPage = () => (
  <CompanyGate title={TITLE}>{(companyId) => <PlanContent companyId={companyId} />}</CompanyGate>
);
