/*
 * Shows what the ledger check found and whether entered versions need approval. The check and the
 * policy come from separate queries, so one can fail or load without holding back the other. The
 * check report feeds a summary card and, when some values have run out or differ from the official
 * ones, a table of them. Buttons in both mostly work by writing URL filters, through which the
 * version list is narrowed. The policy card instead saves a change, after asking for a reason.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ParameterCheckReport, ParameterPolicy } from '#shared/contracts/parametre/defter.ts';
import { shortPackageVersion } from '#shared/parametre/state.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';

/**
 * Maps the report's level to a notice tone. With "as const" the tones keep their literal types,
 * and indexing by report.level makes the compiler object to a level that has no tone here.
 */
const LEVEL_TONES = { engel: 'danger', dikkat: 'warning', temiz: 'info' } as const;

export function KontrolBolumu() {
  // Both queries start on the first render. The skeleton below follows the check alone, while the
  // policy card simply appears once its data is there.
  const check = useApiQuery('uyum.parametreKontrol', {});
  const policy = useApiQuery('uyum.parametreAyar', {});
  return (
    <div className="grid min-w-0 gap-4">
      <QueryErrorNotice error={check.error} what="Defter kontrolü" onRetry={check.refetch} />
      <QueryErrorNotice error={policy.error} what="Onay politikası" onRetry={policy.refetch} />
      {check.isPending && <Skeleton aria-busy className="h-48" />}
      {check.data && <CheckCard report={check.data} />}
      {check.data && check.data.ended.length + check.data.differing.length > 0 && (
        <DueValues report={check.data} />
      )}
      {policy.data && <PolicyCard policy={policy.data} />}
    </div>
  );
}

function CheckCard({ report }: { report: ParameterCheckReport }) {
  const [, setFilters] = useUrlFilters();
  // Groups by the exact reason text, in the order each reason first appears. Three uncertain
  // versions, two of which share a reason, give "2 sürüm: …" and "1 sürüm: …". An empty list gives
  // no lines and also hides the button that opens the "dogrulanmali" filter.
  const reasons = [...Map.groupBy(report.uncertain, ({ reason }) => reason)].map(
    ([reason, { length }]) => `${length} sürüm: ${reason}`,
  );
  return (
    <Card
      title="Defter kontrolü"
      description={`Bugün ${report.activeVersions} kodun yürürlükte bir sürümü var.`}
      actions={
        reasons.length > 0 && (
          <Button
            size="sm"
            variant="outline"
            onClick={() => setFilters({ durum: 'dogrulanmali' }, { replace: false })}
          >
            Doğrulanmalı listesini aç
          </Button>
        )
      }
    >
      <div className="grid gap-3 text-sm">
        <Notice tone={LEVEL_TONES[report.level]}>{report.headline}</Notice>
        {report.conflicts.map(({ code, validFrom, message, versions }) => (
          <p key={code + validFrom}>
            {message} (
            {versions
              .map(({ value, stateLabel, enteredByName }) => `${value}: ${stateLabel}, ${enteredByName}`)
              .join('; ')}
            ){' '}
            <Button size="sm" variant="link" onClick={() => setFilters({ kod: code }, { replace: false })}>
              Sürümleri aç
            </Button>
          </p>
        ))}
        {reasons.map(eachText((reason, key) => <p key={key}>{reason}</p>))}
        {report.missingSource.length > 0 && (
          <p>
            Yürürlükteki sürümlerde eksik kaynak bilgisi:{' '}
            {report.missingSource.map(({ field, count }) => `${field} (${count})`).join(', ')}.
          </p>
        )}
        <BulletList items={report.nextSteps} emptyText="" />
      </div>
    </Card>
  );
}

/**
 * Common row shape for the two lists of the report, which carry different fields. The reason is
 * already display text, and "ended" remembers which list the row came from.
 */
interface DueValue {
  code: string;
  name: string;
  reason: string;
  ended: boolean;
}
const column = columnsOf<DueValue>();
/**
 * Built once at module level, so the table gets the same column array on each render.
 */
const DUE_COLUMNS = [
  column.text('Kod', ({ code }) => code),
  column.text('Ad', ({ name }) => name, { givesWay: true }),
  column.text('Neden', ({ reason }) => reason),
];

/** Each leads to where its value is entered or put right. */
function DueValues({ report: { ended, differing } }: { report: ParameterCheckReport }) {
  const [, setFilters] = useUrlFilters();
  // An ended value needs a new version, so "yeni" becomes "evet" and the version list opens its
  // entry form for this code. A differing value only needs its versions shown, so "yeni" is false
  // and just the code filter applies.
  const open = ({ code, ended }: DueValue) =>
    setFilters({ kod: code, yeni: ended ? 'evet' : false }, { replace: false });
  // Differing values come first, then ended ones. A code found in both lists yields two rows,
  // which is why the row id joins the code with the reason: the code alone would repeat.
  const values: DueValue[] = [
    ...differing.map(({ code, name, value, official }) => ({
      code,
      name,
      reason: `Girilen ${value}, resmî ${official}`,
      ended: false,
    })),
    ...ended.map(({ code, name, endedOn }) => ({
      code,
      name,
      reason: `${formatDate(endedOn)} gününde doldu`,
      ended: true,
    })),
  ];
  return (
    <DataTable
      caption="Değeri beklenen kodlar"
      storageKey="uyum.yasal-parametreler.beklenen"
      data={values}
      columns={DUE_COLUMNS}
      getRowId={({ code, reason }) => code + reason}
      virtualizeAfter={60}
      onRowOpen={open}
      rowActions={({ ended }) => [{ label: ended ? 'Yeni sürüm gir' : 'Sürümlerini aç', onSelect: open }]}
    />
  );
}

/**
 * Shows the approval policy as the server last returned it and offers the opposite setting. The
 * text on the button, the dialog and the success message all follow from that one boolean.
 */
function PolicyCard({ policy }: { policy: ParameterPolicy }) {
  const save = useApiMutation('uyum.parametreAyarKaydet');
  // The subject of this action is the wanted setting, not the present one: with approval on, the
  // button asks with false, so the title and confirm label speak of turning it off.
  const change = useReasonAction<boolean>({
    title: (on) => (on ? 'Onay politikası açılsın mı?' : 'Onay politikası kapatılsın mı?'),
    description: () => 'Yalnız bundan sonra girilen sürümler etkilenir.',
    confirmLabel: (on) => (on ? 'Aç' : 'Kapat'),
    success: (on) => (on ? 'Onay politikası açıldı.' : 'Onay politikası kapatıldı.'),
    // Sends the version of the policy this card was drawn from, together with the new setting and
    // the reason the user gave.
    run: (approvalRequired, reason) =>
      save.mutateAsync({ approvalRequired, version: policy.version, reason }),
  });
  // Either date may be absent, and the list then says "Yok".
  const { approvalRequired, lastOfficialCheckAt, lastOfficialCheckLabel } = policy;
  return (
    <Card
      title="Onay politikası"
      description={
        approvalRequired
          ? 'Açık: kullanıcıların girdiği sürümler, başka bir yetkili onaylayana kadar “Doğrulanmalı” kalır.'
          : 'Kapalı: kullanıcıların girdiği sürümler hemen yürürlüğe girer.'
      }
      actions={
        <ActionButton
          size="sm"
          variant="outline"
          permission="approveParameter"
          module="uyum"
          onClick={() => change.ask(!approvalRequired)}
        >
          {approvalRequired ? 'Onayı kapat' : 'Onayı aç'}
        </ActionButton>
      }
    >
      <FactList
        items={{
          'Yerleşik set': shortPackageVersion(policy.builtinVersion),
          'Kurulu paket': policy.installedPackageVersion ?? 'Yok',
          'Son başarılı denetim': lastOfficialCheckAt ? formatDate(lastOfficialCheckAt) : 'Yok',
          'Beslemenin son durumu': lastOfficialCheckLabel,
        }}
      />
      {change.dialog}
    </Card>
  );
}
