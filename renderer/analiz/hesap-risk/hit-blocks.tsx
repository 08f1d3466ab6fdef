/*
 * Renders a rule hit in two halves: the diagnosis with its evidence, and the treatment with its
 * steps and related screens. Each treatment step can be turned into a task; a key built from run,
 * account, rule and step position ties the step to the task status looked up for it. The task also
 * carries a link that leads back to this account in the same run.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { HesapRiskDetail } from '#shared/contracts/denetim/hesap-risk.ts';
import { multiplierText } from '#shared/denetim/hesap-risk/scoring.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useRouteClosed } from '../../app/menu/menu-state.ts';
import { stepKeyOf, useGorevDurumu } from '../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { FigureTable } from '../frame/figure-table.tsx';
import { OranAdi } from '../oran/oran-adi.tsx';
import { HESAP_RISK_ROUTE, SiddetRozeti, scoreText } from './shared.tsx';

type Hit = HesapRiskDetail['hits'][number];

/**
 * Four severities fall onto three priorities, with KRITIK and YUKSEK sharing `yuksek`. A new
 * severity needs an entry here, as the lookup is made by the hit's severity.
 */
const GOREV_ONCELIGI = { KRITIK: 'yuksek', YUKSEK: 'yuksek', ORTA: 'normal', DUSUK: 'dusuk' } as const;

/**
 * The contribution line prints base points, multiplier and result as they come with the hit;
 * nothing is multiplied here. `Number` converts the contribution for `scoreText`.
 */
export function DiagnosisBlock({ hit }: { hit: Hit }) {
  return (
    <div className="grid gap-2">
      <h4 className="flex flex-wrap items-center gap-2 font-medium">
        {hit.ruleName} <SiddetRozeti severity={hit.severity} />
      </h4>
      <p>{hit.diagnosis}</p>
      {hit.evidenceLines.length > 0 && <EvidenceTable hit={hit} />}
      <p className="text-muted text-xs">
        Puana katkısı: {hit.basePoints} {multiplierText(hit.multiplier)} ={' '}
        {scoreText(Number(hit.contribution))}. Eşik: {hit.thresholdText} Dayanak: {hit.basis}
      </p>
    </div>
  );
}

function EvidenceTable({ hit: { evidenceLines, evidenceCount } }: { hit: Hit }) {
  // One line with an earlier figure is enough to show the comparison column for all lines. The
  // test is against null, so a previous net of 0 counts as a figure; header and cells use the same
  // flag and stay aligned.
  const compared = evidenceLines.some(({ previousNetMinor }) => previousNetMinor !== null);
  return (
    <>
      <FigureTable
        caption="Kanıt satırları: teşhise giren mizan hesapları"
        headers={[
          'Kanıt satırı',
          'Borç bakiye',
          'Alacak bakiye',
          ...(compared ? ['Önceki dönem (net)'] : []),
        ]}
      >
        {evidenceLines.map((line) => (
          <tr key={line.code}>
            <th scope="row">
              {line.code} {line.name}
            </th>
            <td>{formatMoneyMinor(line.debitBalanceMinor)}</td>
            <td>{formatMoneyMinor(line.creditBalanceMinor)}</td>
            {compared && <td>{formatMoneyMinor(line.previousNetMinor)}</td>}
          </tr>
        ))}
      </FigureTable>
      {evidenceCount > evidenceLines.length && (
        <p className="text-muted text-xs">
          {formatInteger(evidenceCount)} kanıt satırının ilk {evidenceLines.length} tanesi gösteriliyor.
        </p>
      )}
    </>
  );
}

/**
 * Suggestions are plain advice, while the ordered steps are what can become tasks.
 */
export function TreatmentBlock({
  hit,
  account,
  run,
}: {
  hit: Hit;
  /**
   * The account code, which goes into the step keys, the task titles and the link back.
   */
  account: string;
  run: AnalysisRunSummary;
}) {
  const { isClosed } = useRouteClosed();
  // A step's position goes into its key. Inserting a step ahead of others shifts the positions
  // behind it, and those steps would then be looked up under different keys.
  const steps = hit.treatment.map((step, index) => ({
    ...step,
    key: stepKeyOf(run, account, hit.ruleCode, index),
  }));
  // Asks for the status of all steps in one call, since a hook cannot be called inside the loop
  // below; each step then picks its own by key.
  const tasks = useGorevDurumu(
    'hesap-risk',
    run.companyId,
    steps.map(({ key }) => key),
  );
  return (
    <div className="grid gap-2">
      <h4 className="font-medium">{hit.ruleName}</h4>
      {hit.suggestions.length > 0 && <BulletList items={hit.suggestions} emptyText="" />}
      <ol className="grid list-decimal gap-2 pl-5">
        {steps.map(({ key, text, role }) => (
          <li key={key}>
            {text}
            <div className="flex items-center justify-between gap-2">
              <StatusBadge label={role} />
              <GoreveDonusturDugmesi
                kaynak="hesap-risk"
                companyId={run.companyId}
                adim={{
                  anahtar: key,
                  baslik: `${account} · ${text}`,
                  sorumluRol: role,
                  oncelik: GOREV_ONCELIGI[hit.severity],
                  not: `Hesap Risk Taraması: ${account} hesabı, ${hit.ruleName} kuralı.`,
                }}
                kaynakBaglantisi={`${HESAP_RISK_ROUTE}?calistirma=${encodeURIComponent(run.id)}&hesap=${encodeURIComponent(account)}`}
                durum={tasks.get(key)}
              />
            </div>
          </li>
        ))}
      </ol>
      <div className="flex flex-wrap items-center gap-2">
        <span className="text-muted">İlgili:</span>
        {hit.related.map(({ route, title, ratioCode }) => {
          // An entry with a ratio code becomes the ratio's name for this run instead of a button,
          // so its route serves just as the key.
          if (ratioCode) return <OranAdi key={route} code={ratioCode} runId={run.id} />;
          // '/a/b?sekme=x' splits into '/a/b' and 'sekme=x'. The closed check and `openScreen`
          // want the bare path. Without a '?', `query` is undefined and yields no parameters.
          const [path = route, query] = route.split('?');
          // The run id is written last, so it wins over a `calistirma` already in the route and
          // the opened screen gets the run shown here.
          const search = { ...Object.fromEntries(new URLSearchParams(query)), calistirma: run.id };
          return (
            <Button
              key={route}
              variant="outline"
              size="sm"
              disabled={isClosed(path)}
              onClick={() => openScreen(path, search)}
            >
              {title}
            </Button>
          );
        })}
      </div>
    </div>
  );
}
