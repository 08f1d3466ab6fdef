// The wizard's steps from an accounting program's server to the first trial balance.
import { type ReactNode, useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { SetupWizardState } from '#shared/contracts/sirket/kurulum.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { READER_LOGIN } from '#shared/kaynak/sql/admin-guard.ts';
import { type SetupStep, STEP } from '#shared/sirket/setup/wizard.ts';
import { call } from '../app/api/call.ts';
import { useApiQuery } from '../app/api/hooks.ts';
import { useAppContext } from '../app/context/app-context.ts';
import { useRefreshAfterAdding } from '../veri/kaynaklar/ekle/refresh.ts';
import { readingCounts, useFirstReadings } from '../veri/kaynaklar/ilk-mizan/first-reading.ts';
import { TrialBalanceStep } from '../veri/kaynaklar/ilk-mizan/trial-balance-step.tsx';
import { RoleCard } from '../veri/kaynaklar/ortam/role-card.tsx';
import {
  appliedSentence,
  applyFirmSelection,
  initialChoices,
  selectedCount,
} from '../veri/kaynaklar/sunucu/choices.ts';
import {
  type ChangeConnection,
  type Connection,
  listingReason,
  NO_CONNECTION,
  passedCount,
  withSources,
} from '../veri/kaynaklar/sunucu/connection.ts';
import { ConnectionReader, ConnectionTests } from '../veri/kaynaklar/sunucu/connection-steps.tsx';
import { KaynaktanFirmaSec } from '../veri/kaynaklar/sunucu/kaynaktan-firma-sec.tsx';
import { ProgramStep } from '../veri/kaynaklar/sunucu/program-step.tsx';
import { targetOfSource } from '../veri/kaynaklar/sunucu/target.ts';
import { useKaynakJob } from '../veri/kaynaklar/use-kaynak-job.ts';
import { defterEksigi } from '../veri/kaynaklar/yeni-kart.ts';
import { isResumable, type SummaryItem, sqlProgramOf } from './progress.ts';

/** The sources of a wizard that was left, as far as they are still there. */
export async function savedConnection(
  saved: SetupWizardState,
  companyIds: readonly string[],
): Promise<Connection> {
  // A completed wizard, or one without saved sources, is answered without any request.
  if (!isResumable(saved) || !saved.sourceIds.length) return NO_CONNECTION;
  // The list is asked for once per company. If one request fails the whole lookup rejects, and the
  // caller then starts with NO_CONNECTION.
  const lists = await Promise.all(companyIds.map((companyId) => call('kaynak.liste', { companyId })));
  const sources = lists.flat().filter(({ id }) => saved.sourceIds.includes(id));
  const [first] = sources;
  if (!first) return NO_CONNECTION;
  // Must keep the order of the sources, since the answers are matched to them by position below.
  const names = sources.map(({ database, name }) => database ?? name);
  const parsed = await call('kaynak.veritabaniAdiCoz', { names, program: sqlProgramOf(saved.origins) });
  // A name that couldn't be resolved doesn't drop its source: the source's own name stands in for
  // the firm and the year stays null.
  const meta = sources.map(({ id, name }, at) => [
    id,
    { firm: parsed[at]?.company ?? name, year: parsed[at]?.year ?? null },
  ]);
  // The scan of firms isn't restored here, which is why a resumed wizard can't open at the choice
  // of firms. The target comes from the first source alone, as a connection holds a single one.
  return {
    ...NO_CONNECTION,
    ...withSources(sources, Object.fromEntries(meta)),
    target: targetOfSource(first),
  };
}

/**
 * Keyed by the reader status. 'atlandi' lets the user go on just as 'hazir' does, but the summary
 * counts only 'hazir' as done.
 */
const READER_TEXTS = { hazir: `Hazır (${READER_LOGIN})`, atlandi: 'Atlandı', bekliyor: 'Oluşturulmadı' };

/**
 * Keeps one connection for all program steps, so going back and forth between them loses neither
 * the scan nor the choices nor the sources. It is also called without a program, because a hook
 * has to run on every render; the summary is then empty.
 */
export function useProgramSteps(
  program: AccountingProgram | null,
  companyId: string | null,
  initial: Connection,
) {
  const companies = useAppContext().companies.filter(({ status }) => status === 'aktif');
  // Unlike the list above, this one includes archived companies; both go into the initial choices
  // for the scanned firms. It is undefined until the query has answered.
  const { data: cards } = useApiQuery('companies.list', { includeArchived: true });
  const { reasonFor } = usePermission();
  const refresh = useRefreshAfterAdding();
  const job = useKaynakJob();
  // The initial value counts on the first render only, so the caller has to have the restored
  // connection before it mounts the component that uses this hook.
  const [connection, setConnection] = useState(initial);
  const [applying, setApplying] = useState(false);
  const { readings, onReading, forget } = useFirstReadings();
  // Merges into the state as it is at that moment, not as it was at render, so an asynchronous
  // step that finishes late doesn't undo what another one has set meanwhile.
  const change: ChangeConnection = (changes) => setConnection((present) => ({ ...present, ...changes }));
  const { target, firmScan, choices, sources, meta, readerStatus } = connection;
  const { years, newCompany } = selectedCount(choices);
  const passed = passedCount(connection);
  // Without the check of the length, 0 passed of 0 sources would count as verified and open the
  // network step.
  const allReadOnly = sources.length > 0 && passed === sources.length;
  const { trialBalances, analyses } = readingCounts(readings);
  /** Before the wizard was taken up again; what became of them isn't kept. */
  const takenBefore = sources.filter(
    ({ id, lastSync }) => !readings[id]?.trialBalanceId && lastSync && lastSync.status !== 'hata',
  ).length;

  /** Gives the ids of the sources; null when it failed. */
  async function applyFirms(): Promise<string[] | null> {
    // Null stops the wizard from moving on, in the same way as a failure does.
    if (!firmScan || !target || !program) return null;
    setApplying(true);
    try {
      // The refresh runs after a failure as well as after a success.
      const made = await applyFirmSelection({
        scan: firmScan,
        choices,
        program,
        target,
        // Changed choices are stored while the selection is still being applied, so they are kept
        // even if it fails later.
        onChoices: (next) => change({ choices: next }),
      }).finally(refresh);
      change(withSources(made.sources, made.meta));
      // The readings gathered so far belong to the sources that were just replaced.
      forget();
      notifySuccess(appliedSentence(made));
      // Returned directly because the state set above shows only on the next render, while the
      // caller saves the ids right away.
      return made.sources.map(({ id }) => id);
    } catch (error) {
      notifyError(error);
      return null;
    } finally {
      setApplying(false);
    }
  }

  // The steps work on the same connection. Picking another target starts from NO_CONNECTION, which
  // drops the scan, choices and sources of the former server. A new scan sets its choices in the
  // same change, so choices made for an earlier scan don't stay beside it.
  const contents = {
    [STEP.program]: program && (
      <div className="grid gap-4">
        <ProgramStep
          {...{ program, job, target }}
          scan={firmScan}
          onTargetChange={(next) => setConnection({ ...NO_CONNECTION, target: next })}
          onFirmScan={(scan) =>
            change({
              firmScan: scan,
              choices: initialChoices(scan.firms, companies, companyId, undefined, cards),
            })
          }
        />
        <RoleCard />
      </div>
    ),
    [STEP.firms]: firmScan && (
      <KaynaktanFirmaSec
        scan={firmScan}
        companies={companies}
        choices={choices}
        onChange={(next) => change({ choices: next })}
      />
    ),
    [STEP.reader]: program && <ConnectionReader {...{ program, connection, change }} />,
    [STEP.network]: <ConnectionTests {...{ connection, change }} />,
    [STEP.trialBalance]: <TrialBalanceStep {...{ sources, meta, readings, onReading }} />,
  } satisfies Partial<Record<SetupStep, ReactNode>>;

  const mayCreate = reasonFor('create', 'analiz');
  // A text here disables the forward button and explains why; null or a missing entry leaves the
  // decision to nextReason. The firms step asks in turn for a year, for the right to create
  // companies if the choices include a new one, for what defterEksigi reports, and for the right
  // in 'analiz'. It joins them with || since a falsy newCompany isn't necessarily null, and ??
  // would stop there.
  const reasons: Partial<Record<SetupStep, string | null>> = {
    [STEP.program]: mayCreate ?? (target ? listingReason(connection) : 'SQL Server örneğini seçin.'),
    [STEP.firms]: years
      ? (newCompany && reasonFor('create', 'yonetim')) || defterEksigi(choices) || mayCreate
      : 'En az bir firma ve yıl seçin.',
    [STEP.reader]:
      readerStatus === 'bekliyor' ? 'Okuyucu kullanıcıyı oluşturun veya bu adımı atlayın.' : null,
    [STEP.network]: allReadOnly ? null : 'Tüm kaynaklar salt okunur doğrulanmadan devam edilemez.',
  };

  // With 3 sources of which 2 passed, the test reads "2 / 3" and isn't done. With 2 trial balances
  // from before and 1 from now, the last item says 3 and leaves out the analyses, whose number is
  // known only for this opening.
  const summary: SummaryItem[] = program
    ? [
        {
          title: 'Program bağlantısı',
          done: sources.length > 0,
          text: sources.length
            ? `${KAYNAK_PROGRAM_LABELS[program]} · ${target?.label} · ${sources.length} firma-yılı kaynağı`
            : 'Atlandı',
        },
        { title: 'Okuyucu kullanıcı', done: readerStatus === 'hazir', text: READER_TEXTS[readerStatus] },
        {
          title: 'Bağlantı testi',
          done: allReadOnly,
          text: `${passed} / ${sources.length} kaynak salt okunur doğrulandı`,
        },
        {
          title: 'İlk mizan',
          done: trialBalances + takenBefore > 0,
          text: takenBefore
            ? `${trialBalances + takenBefore} mizan alındı`
            : trialBalances
              ? `${trialBalances} mizan alındı; ${analyses} analiz tamamlandı`
              : 'Alınmadı',
        },
      ]
    : [];

  // The firms count as reached as soon as a scan exists, even one that found none. Going back uses
  // this to pass over steps that would have nothing to show.
  return {
    contents,
    reasons,
    summary,
    applyFirms,
    busy: applying || job.active,
    sourceIds: sources.map(({ id }) => id),
    reached: { firms: firmScan !== null, sources: sources.length > 0 },
    /** For when another program is chosen. */
    reset() {
      // Target, scan and sources of the former program would otherwise appear under the new one.
      setConnection(NO_CONNECTION);
      forget();
    },
  };
}
