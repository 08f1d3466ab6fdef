/*
 * Lists the firms of a SQL Server, applies the chosen years as sources and prepares the reader
 * that will read them. The connection state carries this along: a target and a scan come first,
 * the scan gives the choices, and applying them gives the sources and the reader's status. With
 * groups the server comes from an existing connection, without them from what the user enters. The
 * steps after the first are the same for both, except that a group with a stored secret tries to
 * let its reader in by itself.
 */
import { useState } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { FirmScan } from '#shared/contracts/kaynak/toplu.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS, SQL_PROGRAMS } from '#shared/kaynak/programs.ts';
import { call } from '../../../app/api/call.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { loginOf, WINDOWS_LOGIN } from '../okuyucu/login-fields.tsx';
import { RoleLine } from '../ortam/role-line.tsx';
import {
  type AppliedSelection,
  appliedSentence,
  applyFirmSelection,
  initialChoices,
  selectedCount,
} from '../sunucu/choices.ts';
import { type ChangeConnection, listingReason, NO_CONNECTION, withSources } from '../sunucu/connection.ts';
import { ConnectionReader, ConnectionTests } from '../sunucu/connection-steps.tsx';
import { FirmListing } from '../sunucu/firm-listing.tsx';
import { KaynaktanFirmaSec } from '../sunucu/kaynaktan-firma-sec.tsx';
import { ProgramStep } from '../sunucu/program-step.tsx';
import type { ServerGroup } from '../sunucu/server-groups.ts';
import { targetOfSource } from '../sunucu/target.ts';
import { defterEksigi } from '../yeni-kart.ts';
import type { Flow, Host } from './flow.ts';

const PASSWORD_STORED =
  'Seçilen kaynakların okuyucu parolası zaten kayıtlı; okuyucu kullanıcı değişmedi. Bağlantı testi aşağıdadır.';

/** Firms of a SQL Server: over one of the groups, or over a new connection when there are none to choose from. */
export function useSqlFlow({ job, createReason }: Host, groups: readonly ServerGroup[] | null): Flow {
  // Only active companies are offered as the place for a firm, while the cards below include
  // archived ones and serve the initial choices.
  const companies = useAppContext().companies.filter(({ status }) => status === 'aktif');
  const { data: cards } = useApiQuery('companies.list', { includeArchived: true });
  const { reasonFor } = usePermission();
  const [connection, setConnection] = useState(NO_CONNECTION);
  const [groupKey, setGroupKey] = useState('');
  const [chosenProgram, setProgram] = useState<AccountingProgram>('zirve');
  const [login, setLogin] = useState(WINDOWS_LOGIN);
  // Set once the selection is applied. The result step takes its sources from the connection
  // instead, because the reader step may have updated them since.
  const [applied, setApplied] = useState<AppliedSelection | null>(null);
  const [grantError, setGrantError] = useState<string | null>(null);
  // Merges into the present state and not into that of this render, so that the several changes
  // made during one long action don't undo each other.
  const change: ChangeConnection = (changes) => setConnection((present) => ({ ...present, ...changes }));
  // A single group needs no choosing. With two or more, the empty key matches none until the user
  // picks, and the step says so.
  const group = groups?.length === 1 ? groups[0] : groups?.find(({ key }) => key === groupKey);
  // A group fixes the program; the user's choice counts only for a new connection.
  const program = group?.program ?? chosenProgram;
  const { target, firmScan, choices, sources, readerStatus } = connection;
  // Each scan replaces the choices as well, since the former ones refer to the firms of the former
  // scan.
  const takeScan = (scan: FirmScan) =>
    change({ firmScan: scan, choices: initialChoices(scan.firms, companies, null, group?.databases, cards) });

  // Lists the firms with the address of the group's connection but with the login from the form.
  async function listFromGroup() {
    if (!group) return;
    const { host, instance, port, encrypt, trustCert, allowExternal } = group.reference;
    const typed = { host, instance, port, encrypt, trustCert, allowExternal, ...loginOf(login) };
    takeScan(
      await job.run('pencere-firma', (jobId) =>
        // For no company: that of the connection may be closed, and would refuse it for all others.
        call('kaynak.firmalariBul', { program, connection: typed, jobId }),
      ),
    );
    // Set only after the listing succeeded; applying needs both a scan and a target.
    change({ target: targetOfSource(group.reference) });
  }

  /** Lets the server's reader into the new databases; without that the user goes on at the reader's step. */
  async function grantReader(all: readonly DataSource[], fresh: readonly DataSource[]) {
    try {
      // Only the fresh sources are sent; those with a secret already have their reader.
      const order = {
        sources: fresh.map(({ id, version }) => ({ sourceId: id, version })),
        admin: loginOf(login),
        mode: 'ekle',
      } as const;
      const granted = await job.run('pencere-izin', (jobId) =>
        call('kaynak.okuyucuOlusturToplu', { ...order, jobId }),
      );
      // The answer is matched by id. With sources A and B of which only B was fresh, B is replaced
      // and A stays as it was.
      const updated = all.map((source) => granted.sources.find(({ id }) => id === source.id) ?? source);
      change({ sources: updated, readerStatus: 'hazir', readerMessage: granted.message });
    } catch (error) {
      // Not thrown on: the sources are already added, so the window must still move on, where the
      // next step shows this message and the other ways to set up the reader.
      setGrantError(errorMessage(error));
    }
  }

  // Applies the choices, stores the sources and then settles the reader in one of three ways:
  // nothing to do if all have a secret, granting if the group has one, or else leaving it to the
  // user on the next step.
  async function applySql() {
    if (!firmScan || !target) return;
    setGrantError(null);
    const made = await applyFirmSelection({
      scan: firmScan,
      choices,
      program,
      target,
      security: group?.reference,
      // Stored while the work runs, so that after a failure halfway the list and a new attempt
      // start from the latest choices.
      onChoices: (next) => change({ choices: next }),
    });
    setApplied(made);
    // Must come before the granting, whose own change replaces these sources and the reader's
    // status.
    change(withSources(made.sources, made.meta));
    const fresh = made.sources.filter(({ hasSecret }) => !hasSecret);
    if (!fresh.length) change({ readerMessage: PASSWORD_STORED });
    else if (group?.hasSecret) await grantReader(made.sources, fresh);
    // The password has served for listing and granting and is not kept in state after that; the
    // other fields of the login stay.
    setLogin({ ...login, password: '' });
    notifySuccess(appliedSentence(made));
  }

  const { years, newCompany } = selectedCount(choices);
  // Either the reason as text or false, so the uses below turn false into the next reason or into
  // null.
  const noServer = groups ? !group && 'Program bağlantısı seçin.' : !target && 'SQL Server örneğini seçin.';
  const source = groups ? (
    <>
      <SelectField
        label="Program bağlantısı"
        emptyLabel="Bağlantı seçin"
        disabled={job.active}
        options={groups.map(({ key, label }) => ({ value: key, label }))}
        value={group?.key ?? ''}
        onChange={(key) => {
          setGroupKey(key);
          // Scan, target and choices belong to the former server, and applying them to the new
          // group would mix the two.
          setConnection(NO_CONNECTION);
        }}
      />
      <FirmListing
        key={group?.key}
        job={job}
        login={login}
        onLogin={setLogin}
        disabledReason={noServer || null}
        scan={firmScan}
        list={listFromGroup}
      />
    </>
  ) : (
    <>
      <RoleLine />
      <ChoiceField<AccountingProgram>
        label="Program"
        values={SQL_PROGRAMS}
        labels={KAYNAK_PROGRAM_LABELS}
        value={program}
        onChange={(next) => {
          setProgram(next);
          // The server stays chosen, but its firms were listed for the other program and must be
          // listed again.
          change({ firmScan: null });
        }}
      />
      <ProgramStep
        {...{ program, job, target }}
        scan={firmScan}
        onTargetChange={(next) => setConnection({ ...NO_CONNECTION, target: next })}
        onFirmScan={takeScan}
      />
    </>
  );
  // In the second step the reasons go from the selection to the permissions: no year chosen, a new
  // company the user may not open, a missing book type, and last the right to create sources.
  return {
    steps: [
      { content: source, reason: noServer || listingReason(connection) },
      {
        content: firmScan && (
          <>
            <KaynakJobPanel
              jobId={job.jobId}
              active={job.active}
              title="Okuyucu kullanıcıya izin veriliyor"
            />
            <KaynaktanFirmaSec
              scan={firmScan}
              companies={companies}
              choices={choices}
              connected={group?.databases}
              onChange={(next) => change({ choices: next })}
            />
          </>
        ),
        reason: years
          ? (newCompany && createReason) || defterEksigi(choices) || reasonFor('create', 'analiz')
          : 'Eklenecek en az bir firma ve yıl seçin.',
      },
      {
        content: (
          <>
            {grantError && readerStatus === 'bekliyor' && (
              <Notice tone="warning">
                Okuyucu kullanıcıya yeni veri tabanlarında izin verilemedi: {grantError} Aşağıdan okuyucu
                kullanıcıyı oluşturabilir, parolasını girebilir veya betiği bilgi işleme verebilirsiniz.
              </Notice>
            )}
            <ConnectionReader program={program} connection={connection} change={change} />
            {readerStatus !== 'bekliyor' && <ConnectionTests connection={connection} change={change} />}
          </>
        ),
        reason:
          readerStatus === 'bekliyor'
            ? 'Okuyucu kullanıcıyı oluşturun, parolasını girin veya bu adımı atlayın.'
            : null,
      },
    ],
    applyLabel: 'Seçimi uygula ve devam et',
    apply: applySql,
    dirty: firmScan !== null,
    added: applied && { ...applied, sources },
    needsTrialBalance: true,
  };
}
