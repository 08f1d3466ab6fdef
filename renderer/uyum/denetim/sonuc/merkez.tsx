/*
 * Renders the landing page of the audit risk screens: scores, the gravest findings, a heat map of
 * families against agencies, and a table of how ready the input data is. DenetimShell hands scope
 * and overview to render callbacks, so the header buttons and the content draw on the same pair.
 * MerkezContent ranks the findings and passes parts of overview.result down to HeatMap and
 * Readiness, which keep no state of their own. Clicks on the open action card and on heat map
 * cells leave the page through openTab.
 */
import { Card } from '#kit/fields/card.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import {
  AUDIT_AGENCIES,
  AUDIT_AGENCY_LABELS,
  AUDIT_FAMILIES,
  AUDIT_LEVEL_LABELS,
  familyLabel,
  isInView,
  needsAttention,
} from '#shared/denetim/audit/labels.ts';
import { applies } from '#shared/denetim/audit/result.ts';
import { AUDIT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { DenetimRaporAl, InputLink, LEVEL_TONE, ScoreCard } from '../frame/parts.tsx';
import { auditReportParams, useOpenTab } from '../frame/scope.ts';
import { DenetimShell } from '../frame/shell.tsx';
import { byWeightOfRisk, FindingList } from './finding-list.tsx';
import { SaveButtons } from './save-buttons.tsx';

const MOST_FINDINGS = 5;

export function MerkezPage() {
  return (
    <DenetimShell
      title="Denetim Riski Merkezi"
      description="VDK ve GİB risk analizinin kamuya açık göstergelerine göre şirketinizde nelere dikkat edilmesi gerektiğini, risk oranını, nedenini ve çözüm önerisini gösterir."
      actions={(scope, overview) => (
        <>
          <SaveButtons scope={scope} overview={overview} />
          <DenetimRaporAl scope={scope} />
        </>
      )}
    >
      {(scope, overview) => (
        <>
          <GenelDegerlendirmeNotu code={AUDIT_REPORT_CODE} params={auditReportParams(scope, 'hepsi')} />
          <MerkezContent overview={overview} />
        </>
      )}
    </DenetimShell>
  );
}

function MerkezContent({ overview }: { overview: AuditOverview }) {
  const openTab = useOpenTab();
  // Without an input summary the line of input counts is left out altogether. Inside that line a
  // farkli of 0 is falsy, so just its clause about differing values disappears.
  const { result, openActions, overdueActions, inputSummary: inputs } = overview;
  // A finding has to pass both tests; one that needs attention but doesn't apply is left out.
  // filter returns a new array, so the in-place sort leaves result.findings, which HeatMap also
  // reads, in its own order. The sort must come before the slice in the markup: with 12 findings
  // left, the heading says 12 and the list gets the first 5 by byWeightOfRisk.
  const gravest = result.findings
    .filter((finding) => needsAttention(finding) && applies(finding))
    .sort(byWeightOfRisk);
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        <ScoreCard title="VDK puanı" score={result.scores.VDK} />
        <ScoreCard title="GİB puanı" score={result.scores.GIB} />
        <ScoreCard title="Uyum puanı" score={result.scores.UYUM} />
        <KpiCard
          title="Açık aksiyon"
          value={exactCount(openActions)}
          subtitle={`${overdueActions} tanesinin vadesi geçti.`}
          onClick={() => openTab('aksiyon')}
        />
      </div>
      {inputs && (
        <p className="text-muted text-xs">
          {`Girdiler: ${inputs.sistemden} alan sistemden alındı, ${inputs.elle} alan elle girildi, ${inputs.eksik} alan eksik${inputs.farkli ? `, ${inputs.farkli} alanda elle girilen değer sistemden farklı` : ''}. Ayrıntı VDK ve GİB sekmelerinin “Veri girişi” bölümünde.`}
        </p>
      )}
      <h3 className="font-medium">
        {gravest.length
          ? `En önemli bulgular (dikkat isteyen ${gravest.length} senaryodan)`
          : 'Hesaplanabilen senaryolarda dikkat isteyen bulgu yok.'}
      </h3>
      <FindingList findings={gravest.slice(0, MOST_FINDINGS)} overview={overview} />
      <HeatMap cells={result.heatmap} findings={result.findings} />
      <Readiness rows={result.readiness} />
    </>
  );
}

type Result = AuditOverview['result'];

/**
 * Draws one row per family. Cells appear in the order in which the array brings them, while the
 * headers follow AUDIT_AGENCIES, so the two orders have to agree. A cell with a count of 0 still
 * renders an empty td, which keeps the cells after it under their own header. A click opens vdk if
 * the pair of family and agency is in the VDK view and gib otherwise, with the family as filter.
 */
function HeatMap({ cells, findings }: { cells: Result['heatmap']; findings: Result['findings'] }) {
  const openTab = useOpenTab();
  // Collects the codes of findings at level eksik, as a Set because each cell looks up all its
  // codes in it. flatMap drops the other findings through the empty array and keeps a string code
  // whole, since it flattens arrays only.
  const waiting = new Set(findings.flatMap(({ code, level }) => (level === 'eksik' ? code : [])));
  return (
    <Card
      title="Isı haritası"
      description="Her hücrede hesaplanan senaryoların en ağır seviyesi ile sayısı ve bilgi bekleyen senaryo sayısı görünür; hücre senaryolarını açar."
      className="grid-cols-1"
    >
      <PlainTable
        caption="Ailelere ve kurumlara göre seviyeler"
        headers={['Aile', ...AUDIT_AGENCIES.map((agency) => AUDIT_AGENCY_LABELS[agency])]}
      >
        {AUDIT_FAMILIES.map((family) => (
          <tr key={family}>
            <td>{familyLabel(family)}</td>
            {cells
              .filter((cell) => cell.family === family)
              .map(({ agency, level, count, codes }) => (
                <td key={agency}>
                  {count > 0 && (
                    <button
                      type="button"
                      className="flex flex-wrap gap-1"
                      onClick={() =>
                        openTab(isInView({ family, agencies: [agency] }, 'VDK') ? 'vdk' : 'gib', {
                          aile: family,
                        })
                      }
                    >
                      <CellBadges
                        level={level}
                        count={count}
                        waiting={codes.filter((code) => waiting.has(code)).length}
                      />
                    </button>
                  )}
                </td>
              ))}
          </tr>
        ))}
      </PlainTable>
    </Card>
  );
}

/** A level that a few scenarios give says nothing good of the many that wait. */
function CellBadges({
  level,
  count,
  waiting,
}: Pick<Result['heatmap'][number], 'level' | 'count'> & { waiting: number }) {
  // The count of a cell includes the scenarios that still wait, so they are taken off first: 10
  // with 7 waiting leaves 3 judged.
  const judged = count - waiting;
  // A low level needs at least as many judged scenarios as waiting ones. With 3 judged and 7
  // waiting, dusuk shows just the waiting badge, while yuksek is still shown with its 3. At 5 and
  // 5 dusuk appears too, and with none judged no level does.
  const tellsLevel = judged > 0 && (level !== 'dusuk' || judged >= waiting);
  return (
    <>
      {tellsLevel && (
        <StatusBadge tone={LEVEL_TONE[level]} label={`${AUDIT_LEVEL_LABELS[level]} · ${judged}`} />
      )}
      {waiting > 0 && <StatusBadge tone="neutral" label={`Bekliyor · ${waiting}`} />}
    </>
  );
}

/**
 * Keyed by the status of a readiness row and spread straight into StatusBadge, so a new status
 * needs an entry here.
 */
const READINESS = {
  var: { label: 'Var', tone: 'success' },
  kismi: { label: 'Kısmi', tone: 'warning' },
  yok: { label: 'Bilgi bekleniyor', tone: 'neutral' },
} as const;

function Readiness({ rows }: { rows: AuditOverview['result']['readiness'] }) {
  // Only var counts as ready; kismi and yok share the remainder. With 10 rows and 6 of them var,
  // the description says 6 ready and 4 missing or partial. The same split decides which rows get
  // an InputLink.
  const ready = rows.filter(({ status }) => status === 'var').length;
  return (
    <Card
      title="Veri hazırlığı"
      className="grid-cols-1"
      description={`${ready} veri türü hazır, ${rows.length - ready} veri türü eksik veya kısmi. Eksik veriyle hesaplanamayan senaryo puanı düşürmez; bilgi bekleniyor olarak kalır.`}
    >
      <PlainTable caption="Veri hazırlığı" headers={['Veri', 'Durum', 'Kapsam', 'Açıklama']}>
        {rows.map(({ input, label, status, scenarioCount, detail }) => (
          <tr key={input}>
            <td>{label}</td>
            <td>
              <StatusBadge {...READINESS[status]} />
            </td>
            <td className="whitespace-nowrap">{scenarioCount} senaryo</td>
            <td>
              <p>{detail}</p>
              {status !== 'var' && <InputLink input={input} />}
            </td>
          </tr>
        ))}
      </PlainTable>
    </Card>
  );
}
