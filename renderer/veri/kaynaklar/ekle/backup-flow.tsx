/*
 * Leads backup files from picking through matching to the result, as steps for a host that
 * supplies the job and the busy state. All picked files are in one list and are split by format:
 * SQL Server backups each have a choice under their session token and are restored together, while
 * GMS files are imported by panels inside the second step. Results of repeated attempts gather in
 * `added`. Each step is returned with the reason that holds it back, or null.
 */
import { useState } from 'react';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { LocalDbGerekli } from '../araclar/localdb-gerekli.tsx';
import { OrtakDefterTuru } from '../defter-turu-alani.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { BackupShareHint } from '../ortam/role-line.tsx';
import { NEW_COMPANY } from '../sunucu/target.ts';
import { ISLEM_SURUYOR } from '../use-kaynak-job.ts';
import {
  applyBackupSelection,
  type BackupChoices,
  type BackupOutcome,
  initialBackupChoices,
  newerBackup,
  type PickedBackup,
  pickBackups,
} from '../yedek/backup-flow.ts';
import { GmsYedekPaneli } from '../yedek/gms-yedek-paneli.tsx';
import { PickedFile } from '../yedek/picked-file.tsx';
import { YedekEslemesi } from '../yedek/yedek-eslemesi.tsx';
import { YedekSonuclari } from '../yedek/yedek-sonuclari.tsx';
import { defterEksigi } from '../yeni-kart.ts';
import type { Added, Flow, Host } from './flow.ts';
import { useRefreshAfterAdding } from './refresh.ts';

const isGms = ({ session }: PickedBackup) => session.format.format === 'gms_xml';

/** Backup files: those of SQL Server become copies, those of GMS.NET are imported in their own panels. */
export function useBackupFlow({ job, busy, createReason, attempt }: Host): Flow {
  const { companies: known, setCompanyId } = useAppContext();
  // Archived companies are left out here, but `cards` includes them; the first choices and the
  // matching table are given both.
  const companies = known.filter(({ status }) => status === 'aktif');
  const { data: cards = [] } = useApiQuery('companies.list', { includeArchived: true });
  const { reasonFor } = usePermission();
  const refresh = useRefreshAfterAdding();
  const [all, setAll] = useState<readonly PickedBackup[]>([]);
  // Keyed by token, not by file hash. A file that is picked again has a new token, so its choice
  // has to be moved over.
  const [choices, setChoices] = useState<BackupChoices>({});
  const [gmsAktarildi, setGmsAktarildi] = useState(false);
  const [added, setAdded] = useState<(Added & { outcomes: BackupOutcome[] }) | null>(null);
  const gmsPicks = all.filter(isGms);
  const picks = all.filter((pick) => !isGms(pick));

  async function addBackups() {
    const picked = await job.run('pencere-yedek-sec', pickBackups);
    // Nothing was picked, so the list and the choices stay as they are.
    if (!picked) return;
    // A file that is picked again brings a new session: its earlier one may have run out.
    const next = [
      ...new Map([...all, ...picked].map((pick) => [pick.session.sha256, pick] as const)).values(),
    ];
    // Moves earlier choices to the new tokens. If a file had token `a` and comes again as `b`, its
    // hash leads to the old entry, and the choice under `a` is stored under `b`. Files without an
    // earlier choice yield nothing and get the defaults below.
    const chosen = next.flatMap((pick) => {
      const { session } = pick;
      const earlier = all.find((pick) => pick.session.sha256 === session.sha256);
      const choice = earlier && choices[earlier.session.token];
      // One that has just come may be of the same firm-year and newer.
      const isOutdone = earlier && newerBackup(pick, next) && !newerBackup(earlier, all);
      // The tick is lost only when the newer backup has come with this pick. If one was there
      // before, the older file was ticked in spite of it, and that stays.
      return choice ? [[session.token, { ...choice, selected: choice.selected && !isOutdone }]] : [];
    });
    setAll(next);
    // The defaults come first, so that the choices carried over win. The record is built anew,
    // which drops tokens no longer in the list.
    setChoices({
      ...initialBackupChoices(
        next.filter((pick) => !isGms(pick)),
        companies,
        cards,
      ),
      ...Object.fromEntries(chosen),
    });
    // A new pick asks for a GMS import again, even if an earlier one was finished.
    setGmsAktarildi(false);
  }

  async function applyBackups() {
    const made = await applyBackupSelection(picks, choices, companies, job.run);
    // Only an outcome with a source counts as restored. The firm's name comes from the parsed
    // backup, or else the file name stands in.
    const restored = made.outcomes.flatMap(({ token, fileName, source }) => {
      const firm = picks.find(({ session }) => session.token === token)?.parsed?.company ?? fileName;
      return source ? { source, meta: { firm, year: choices[token]?.year ?? null } } : [];
    });
    // A second attempt takes only what failed, into the companies that were opened for it.
    const retried = made.outcomes.flatMap(({ token, companyId, source }) => {
      const choice = choices[token];
      // An outcome without a source but with company `c7` stays ticked and now points to `c7`, so
      // another attempt doesn't open a second company. One with a source loses its tick.
      return choice
        ? [[token, { ...choice, selected: !source, companyId: companyId ?? choice.companyId }]]
        : [];
    });
    setChoices({ ...choices, ...Object.fromEntries(retried) });
    // Outcomes are those of the last attempt, while sources, companies and periods add up: 2
    // periods and then 1 make 3.
    setAdded({
      outcomes: made.outcomes,
      sources: [...(added?.sources ?? []), ...restored.map(({ source }) => source)],
      meta: { ...added?.meta, ...Object.fromEntries(restored.map(({ source, meta }) => [source.id, meta])) },
      createdCompanies: [...(added?.createdCompanies ?? []), ...made.createdCompanies],
      createdPeriods: (added?.createdPeriods ?? 0) + made.createdPeriods,
    });
    if (restored.length) notifySuccess(`${restored.length} yedek salt okunur kopya olarak eklendi.`);
  }

  async function afterGmsImport(companyId: string | undefined) {
    // Set before the refresh, so that the step is released even if the refresh fails. The company
    // is switched only afterwards, and not at all when the import gave no source.
    setGmsAktarildi(true);
    await refresh();
    if (companyId) await setCompanyId(companyId);
  }

  function sourceReason() {
    if (!all.length) return 'Yedek dosyalarını seçin.';
    // One GMS file is enough. Otherwise at least one backup must be of a supported format and not
    // restored already.
    const usable =
      gmsPicks.length || picks.some(({ session }) => session.format.supported && !session.alreadyRestored);
    return usable ? null : 'Seçilen dosyaların hiçbiri eklenebilir değil.';
  }
  function firmsReason() {
    // With GMS files alone, a finished import is the only condition. As soon as there is a SQL
    // Server backup, the checks below decide, and the GMS import isn't asked for.
    if (!picks.length)
      return gmsAktarildi
        ? null
        : 'GMS.NET yedeğini önce aktarın: firma ve yılları işaretleyip “Seçilenleri aktar” deyin.';
    // From here the first reason that applies is shown. `createReason` matters only if a ticked
    // file is to go into a new company.
    const chosen = Object.values(choices).filter(({ selected }) => selected);
    if (!chosen.length) return 'En az bir yedek dosyası seçin.';
    return (
      (chosen.some(({ companyId }) => companyId === NEW_COMPANY) && createReason) ||
      defterEksigi(choices) ||
      reasonFor('import', 'analiz')
    );
  }

  const source = (
    <>
      <LocalDbGerekli baglam="SQL Server yedeğinden okuma" />
      <BackupShareHint />
      <ActionButton
        permission="import"
        module="analiz"
        variant="outline"
        className="justify-self-start"
        disabledReason={busy ? ISLEM_SURUYOR : null}
        onClick={() => attempt(addBackups)}
      >
        {all.length ? 'Başka yedek ekle' : 'Yedek dosyalarını seç'}
      </ActionButton>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Yedek dosyaları inceleniyor" />
      {all.map(({ session }) => (
        <div key={session.token} className="grid gap-1 rounded-md border p-3">
          <p className="font-medium">{session.fileName}</p>
          <PickedFile session={session} />
        </div>
      ))}
    </>
  );
  // The GMS panels are keyed by file hash, so a file that is picked again keeps its panel and what
  // is entered there, though its token is new.
  const firms = (
    <>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Yedek geri yükleniyor" />
      {gmsPicks.map(({ session: { token, fileName, sha256 } }) => (
        <section key={sha256} aria-label={fileName} className="grid grid-cols-1 gap-2">
          <h3 className="font-semibold">{fileName}</h3>
          <GmsYedekPaneli
            {...{ token, fileName, createReason }}
            onAktarildi={({ sources }) => afterGmsImport(sources[0]?.companyId)}
          />
        </section>
      ))}
      {picks.length > 0 && (
        <>
          <OrtakDefterTuru choices={choices} onChange={setChoices} />
          <YedekEslemesi {...{ picks, companies, cards, choices, createReason }} onChange={setChoices} />
        </>
      )}
    </>
  );
  // Without SQL Server backups there is nothing to apply, so the last button just closes. `dirty`
  // holds from the first pick on and ends only with a GMS import.
  return {
    steps: [
      { content: source, reason: sourceReason() },
      { content: firms, reason: firmsReason() },
      { content: added && <YedekSonuclari outcomes={added.outcomes} />, reason: null },
    ],
    applyLabel: picks.length ? 'Yedekleri geri yükle' : 'Kapat',
    apply: picks.length ? applyBackups : null,
    dirty: all.length > 0 && !gmsAktarildi,
    added,
    needsTrialBalance: true,
  };
}
