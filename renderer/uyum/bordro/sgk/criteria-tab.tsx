/*
 * Shows the conditions of the incentives with the answers given so far, and lets the user answer
 * them for the workplace or for one employee. CriteriaTab holds the two choices: the incentive
 * narrows the catalogue, and the employee decides whose conditions are listed and whether the
 * durations appear. Criteria and Entitlements each load the workplace's stored records, match them
 * to the catalogue rows and open a drawer for the row that was asked for.
 */
import { type ReactNode, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { recordFor } from '#shared/bordro/uygunluk/answers.ts';
import { ANSWER_LABEL } from '#shared/bordro/uygunluk/labels.ts';
import type {
  CatalogRow,
  SgkAssessment,
  SgkEmployee,
  SgkEntitlement,
} from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { AnswerDrawer, EntitlementDrawer } from './answer-drawers.tsx';
import { EditButton, employeeLabel } from './labels.tsx';

type Criterion = CatalogRow['conditions'][number];

/**
 * A condition without a stored answer is treated as 'bilinmiyor', so it gets the warning tone.
 */
const ANSWER_TONES = { saglandi: 'success', saglanmadi: 'danger', bilinmiyor: 'warning' } as const;

function Row({ title, note, children }: { title: string; note: string | undefined; children: ReactNode }) {
  return (
    <li className="flex items-center gap-3 border-t py-2 text-sm">
      <div className="min-w-0 flex-1">
        {title}
        {note && <p className="text-muted text-xs">{note}</p>}
      </div>
      {children}
    </li>
  );
}

/**
 * A missing date drops out of the line instead of leaving an empty place. An answer with neither
 * document nor date, given for every period, reads 'Dayanak: belirtilmedi · her dönem için'.
 */
const evidenceLine = ({ evidenceDoc, evidenceDate, periodKey }: SgkAssessment) =>
  [
    `Dayanak: ${evidenceDoc ?? 'belirtilmedi'}`,
    evidenceDate && formatDateTR(evidenceDate),
    periodKey ? `yalnız ${formatMonth(periodKey)} dönemi için` : 'her dönem için',
  ]
    .filter(Boolean)
    .join(' · ');

const entitlementLine = ({ entitledMonths, usedBeforeMonths, basisDoc, basisDate }: SgkEntitlement) =>
  `Hak edilen ${entitledMonths} ay, programdan önce kullanılan ${usedBeforeMonths} ay · dayanak: ${basisDoc ?? EMPTY_VALUE}${basisDate ? ` (${formatDateTR(basisDate)})` : ''}`;

interface ListProps {
  workplaceId: string;
  /** None lists the workplace's own conditions. */
  employeeId: string | null;
  period: string;
  incentives: readonly CatalogRow[];
}

/**
 * `subject` keeps the workplace, employee and period together, because the drawer needs the same
 * three.
 */
function Criteria({ incentives, ...subject }: ListProps) {
  const { workplaceId, employeeId, period } = subject;
  // The request names only the workplace. Its answer is narrowed to the subject below, so choosing
  // another employee doesn't change the request.
  const stored = useApiQuery('sgkTesvik.sartlar', { workplaceId });
  const [asked, setAsked] = useState<Criterion | null>(null);
  // Without data there is nothing to match, whether the request is still running or has failed.
  // The hooks stand above this return because they must run on every render.
  if (!stored.data) return <QueryErrorNotice error={stored.error} what="Cevaplar" onRetry={stored.refetch} />;
  // For the workplace's own conditions employeeId is null on both sides, so the same comparison
  // serves both cases.
  const answers = stored.data.filter((answer) => answer.employeeId === employeeId);
  const conditions = incentives
    .flatMap((item) => item.conditions)
    .filter(({ scope }) => scope === (employeeId ? 'calisan' : 'isyeri'));
  // Several incentives may ask for the same condition. Grouping by text shows it once: if three
  // incentives share a text, one row appears, with the id of the first. This fits the lookup of
  // answers, which goes by text as well.
  return (
    <>
      <ul>
        {[...Map.groupBy(conditions, ({ text }) => text).values()].map(([criterion]) => {
          // A group has at least one member, so this only satisfies the type.
          if (!criterion) return null;
          const { id, text, auto } = criterion;
          // Automatic conditions are judged from the records, so their row has no button and no
          // stored answer is looked up.
          if (auto)
            return (
              <Row
                key={id}
                title={text}
                note="Bu şart işyeri ya da çalışan kaydındaki bilgiden otomatik değerlendirilir."
              >
                <StatusBadge tone="info" label="Otomatik" />
              </Row>
            );
          // The lookup takes the period because an answer for that month comes before the one for
          // every period. The note then shows the evidence of the answer in force.
          const current = recordFor(answers, text, period);
          const answer = current?.answer ?? 'bilinmiyor';
          return (
            <Row key={id} title={text} note={current && evidenceLine(current)}>
              <StatusBadge tone={ANSWER_TONES[answer]} label={ANSWER_LABEL[answer]} />
              <EditButton
                variant="outline"
                size="sm"
                data-sgk-sart-duzenle={id}
                onClick={() => setAsked(criterion)}
              >
                Değerlendir
              </EditButton>
            </Row>
          );
        })}
      </ul>
      {asked && (
        <AnswerDrawer {...subject} criterion={asked} answers={answers} onClose={() => setAsked(null)} />
      )}
    </>
  );
}

/**
 * Durations belong to an employee, hence the narrower type that rules out null.
 */
function Entitlements({ workplaceId, employeeId, incentives }: ListProps & { employeeId: string }) {
  const stored = useApiQuery('sgkTesvik.haklar', { workplaceId });
  const [asked, setAsked] = useState<CatalogRow | null>(null);
  const { data } = stored;
  if (!data) return <QueryErrorNotice error={stored.error} what="Süreler" onRetry={stored.refetch} />;
  // State holds only the catalogue row, and the stored duration is looked up on every render. The
  // drawer therefore gets the version from the data loaded last.
  const currentOf = ({ key }: CatalogRow) =>
    data.find((row) => row.employeeId === employeeId && row.incentiveKey === key);
  // Incentives without a time limit have no months to enter. If no others remain, the whole card
  // is left out.
  const limited = incentives.filter(({ durationKind }) => durationKind !== 'suresiz');
  if (!limited.length) return null;
  return (
    <Card title="Yararlanma süreleri" description="Kalan ay ve süre uyarıları bunlardan hesaplanır.">
      <ul>
        {limited.map((item) => {
          const current = currentOf(item);
          return (
            <Row
              key={item.key}
              title={item.name}
              note={current ? entitlementLine(current) : item.durationText}
            >
              <EditButton variant="outline" size="sm" onClick={() => setAsked(item)}>
                {current ? 'Güncelle' : 'Süre gir'}
              </EditButton>
            </Row>
          );
        })}
      </ul>
      {asked && (
        <EntitlementDrawer
          employeeId={employeeId}
          item={asked}
          current={currentOf(asked)}
          onClose={() => setAsked(null)}
        />
      )}
    </Card>
  );
}

/**
 * The hire window loses its leading 'İşe giriş: ' because the fact's label already says it. A
 * missing end date is shown as 'süresiz'.
 */
function Terms({ item }: { item: CatalogRow }) {
  const { name, kanun, bildirgeKodu, status, statusLabel, validFrom, validTo } = item;
  return (
    <Card
      title={name}
      description={item.verificationNote}
      actions={<StatusBadge tone={status === 'yururlukte' ? 'success' : 'warning'} label={statusLabel} />}
    >
      <FactList
        items={{
          Dayanak: kanun,
          'Bildirge kodu': bildirgeKodu,
          Yürürlük: `${formatDateTR(validFrom)} – ${validTo ? formatDateTR(validTo) : 'süresiz'}`,
          'İşe giriş': item.hireWindowText?.replace(/^İşe giriş: /, ''),
          Süre: item.durationText,
          Bilgi: item.information.join(' '),
        }}
      />
    </Card>
  );
}

interface Props {
  workplaceId: string;
  period: string;
  employees: readonly SgkEmployee[];
  catalog: readonly CatalogRow[];
}

export function CriteriaTab({ workplaceId, period, employees, catalog }: Props) {
  // In both selects '' is the empty choice: every incentive here, and the workplace itself for the
  // one below.
  const [incentiveKey, setIncentiveKey] = useState('');
  const [employeeId, setEmployeeId] = useState('');
  const chosen = catalog.find(({ key }) => key === incentiveKey);
  // With no incentive chosen, the lists work on the whole catalogue.
  const list = { workplaceId, period, incentives: chosen ? [chosen] : catalog };
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="grid max-w-3xl grid-cols-2 gap-3">
        <SelectField
          label="Teşvik"
          emptyLabel="Bütün teşvikler"
          options={catalog.map(({ key, name, status, statusLabel }) => ({
            value: key,
            label: status === 'yururlukte' ? name : `${name} (${statusLabel})`,
          }))}
          value={incentiveKey}
          onChange={setIncentiveKey}
        />
        <SelectField
          label="Kimin şartları"
          emptyLabel="İşyeri"
          options={employees.map((employee) => ({ value: employee.id, label: employeeLabel(employee) }))}
          value={employeeId}
          onChange={setEmployeeId}
        />
      </div>
      {chosen && <Terms item={chosen} />}
      <Card
        title={employeeId ? 'Çalışanın şartları' : 'İşyerinin şartları'}
        description="Cevaplanmayan şart sağlanmış sayılmaz."
      >
        <Criteria {...list} employeeId={employeeId || null} />
      </Card>
      {employeeId && <Entitlements {...list} employeeId={employeeId} />}
    </div>
  );
}
