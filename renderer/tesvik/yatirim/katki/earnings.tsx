/*
 * Shows one company's cumulative earnings for a chosen period by source, and below them the
 * reduced-tax details of its certificates. Earnings settles the company and the opening period,
 * then hands both to OfCompany, which holds the chosen period and runs a single query that feeds
 * both tables. The edit buttons of both tables open their forms through one shared form hook,
 * whose drawer is rendered once at the end. Without a company the reason is shown instead and
 * nothing is queried here.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { CONTRIBUTION_SOURCE_LABELS, CONTRIBUTION_SOURCES } from '#shared/tesvik/yatirim/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { useTesvikScope } from '../../kit/scope.ts';
import { earningForm, termsForm } from './forms.tsx';
import { usePeriodOptions } from './periods.ts';

/**
 * Labels for a regime set by hand. The keys are the values of regimeOverride; a certificate
 * without an override shows 'Tarihlerden' instead.
 */
const REGIMES = { yeni: 'Yeni rejim (elle)', eski: 'Eski rejim (elle)' } as const;

export function Earnings() {
  const { companyId, companyReason } = useTesvikScope();
  const { period } = useAppContext();
  // With no period in the app context this yields the text 'undefined', which matches no option,
  // so the line below falls back to the current year.
  const year = String(period?.year);
  // The context's year is taken only when the period list offers it, because the value goes
  // straight into the select and the query. If the context says 2026 and '2026' is an option, the
  // screen opens on that whole-year entry and not on a quarter.
  const start = usePeriodOptions().some(({ value }) => value === year)
    ? year
    : String(new Date().getFullYear());
  // The key joins company and opening period, so a change of either mounts OfCompany anew. Without
  // it the period picked for the former company would stay, since useState reads its argument at
  // mount only.
  return companyId ? (
    <OfCompany key={`${companyId} ${start}`} companyId={companyId} start={start} />
  ) : (
    <ScopeNeeded description={companyReason} />
  );
}

function OfCompany({ companyId, start }: { companyId: string; start: string }) {
  // Starts from the prop and then belongs to the user; picking another period here does not touch
  // the app context.
  const [period, setPeriod] = useState(start);
  const options = usePeriodOptions();
  // The year is derived from the selected period, so the two inputs cannot disagree. Picking
  // another period changes the input and thus asks for that period's earnings.
  const query = useApiQuery('indirimliKv.baglam', { companyId, yil: periodYear(period), donem: period });
  // One instance serves both tables: each button passes its own form to open, and a second
  // instance would need a second drawer.
  const form = useContractForm();
  // Maps the two response fields to the source keys, so that the table can index by source while
  // looping. Null stands both for an earning not yet recorded and for data still loading, which is
  // why the button is also disabled until query.data exists: opened earlier, the form would treat
  // a recorded earning as new.
  const earnings = { yatirim: query.data?.kazancYatirim ?? null, diger: query.data?.kazancDiger ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <QueryErrorNotice error={query.error} what="Dönem kazançları" onRetry={query.refetch} />
      <Card
        title="Dönem kazancı"
        description="Yılbaşından dönem sonuna kadar. Belgelere yazılan matrahların toplamı bunu aşamaz."
        actions={
          <SelectField className="w-64" label="Dönem" value={period} onChange={setPeriod} options={options} />
        }
      >
        <PlainTable caption="Dönem kazançları" headers={['Kaynak', 'Kazanç', 'Dayanağı', '']}>
          {CONTRIBUTION_SOURCES.map((source) => (
            <tr key={source}>
              <th scope="row">{CONTRIBUTION_SOURCE_LABELS[source]}</th>
              <td className="tabular-nums">
                {earnings[source] ? formatMoneyMinor(earnings[source].amountMinor) : BILGI_BEKLENIYOR}
              </td>
              <td>{earnings[source]?.basis ?? EMPTY_VALUE}</td>
              <td className="text-right">
                <ActionButton
                  variant="outline"
                  size="sm"
                  permission="edit"
                  module="tesvik"
                  disabledReason={query.data ? null : 'Kayıtlı kazanç okunuyor.'}
                  onClick={() => form.open(earningForm({ companyId, period, source, row: earnings[source] }))}
                >
                  {earnings[source] ? 'Düzelt' : 'Kazancı yaz'}
                </ActionButton>
              </td>
            </tr>
          ))}
        </PlainTable>
      </Card>
      <Card
        title="Belgelerin indirimli vergi bilgileri"
        description="Kullanım kuralları belgenin tarihlerinden bulunur; belgede yazmayanları burada tamamlarsınız."
      >
        {query.data?.belgeler.length === 0 && (
          <EmptyState
            compact
            title="Belge yok"
            description="Önce Teşvik Belgeleri ve DİİB ekranından ekleyin."
          />
        )}
        {Boolean(query.data?.belgeler.length) && (
          <PlainTable
            caption="Belgelerin indirimli vergi bilgileri"
            headers={['Belge', 'Düzenleme', 'Yatırıma başlama', 'Hakkın ilk yılı', 'Rejim', '']}
          >
            {query.data?.belgeler.map(({ id, certificateNo, belgeTarihi, ek }) => (
              <tr key={id}>
                <th scope="row">{certificateNo}</th>
                <td>{formatDate(belgeTarihi)}</td>
                <td>{formatDate(ek?.investmentStartDate)}</td>
                <td>{ek?.firstPeriodYear ?? EMPTY_VALUE}</td>
                <td>{ek?.regimeOverride ? REGIMES[ek.regimeOverride] : 'Tarihlerden'}</td>
                <td className="text-right">
                  <ActionButton
                    variant="outline"
                    size="sm"
                    permission="edit"
                    module="tesvik"
                    onClick={() => form.open(termsForm({ companyId, certificateId: id, certificateNo }, ek))}
                  >
                    Düzenle
                  </ActionButton>
                </td>
              </tr>
            ))}
          </PlainTable>
        )}
      </Card>
      {form.drawer}
    </div>
  );
}
