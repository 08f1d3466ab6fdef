/*
 * Tests the sources one after another, then measures the network, rereads the sources and hands
 * the three results to the host through callbacks. The results come back as the `tests` and
 * `network` props, from which the lines, the count, the remote diagnosis and the script are
 * derived. The lines therefore don't change while a run is going on; the job panel shows its
 * progress. A run begins from the button or, once, from an effect when `tests` is empty.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { z } from 'zod';
import { Card } from '#kit/fields/card.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { EnvironmentCheck } from '#shared/contracts/kaynak/ortam.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ConnectionTestResult } from '#shared/kaynak/sql/permissions.ts';
import { call, goingOnWhenLocked } from '../../../app/api/call.ts';
import { markStale } from '../../../app/api/invalidation.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { RemoteDiagnosisPanel } from '../ortam/remote-diagnosis-panel.tsx';
import { CheckLine, ResultLine } from '../ortam/result-line.tsx';
import { PreparedScript } from '../ortam/script-box.tsx';
import type { SelectionMeta, Target } from '../sunucu/target.ts';
import { isCancelled, useKaynakJob } from '../use-kaynak-job.ts';
import { scriptServerOf } from './reader-step.tsx';

/** By source id; `error` tells why there is no result. */
export type SourceTests = Record<string, { result: ConnectionTestResult | null; error: string | null }>;

interface Props {
  sources: readonly DataSource[];
  meta: SelectionMeta;
  target: Target;
  tests: SourceTests;
  network: readonly EnvironmentCheck[] | null;
  onTests(tests: SourceTests): void;
  onNetwork(checks: EnvironmentCheck[]): void;
  onSourcesChange(sources: DataSource[]): void;
}

/** The server itself can't be reached: every further source would wait for the same failure. */
const UNREACHABLE = z.object({ code: z.enum(['ag', 'ornek', 'zaman_asimi']) });
/**
 * A cancelled job or one of the three codes above stops the loop. Another failure is noted for its
 * own source and the next source is still tried.
 */
const endsTheRun = (error: unknown) =>
  isCancelled(error) || (error instanceof ZvError && UNREACHABLE.safeParse(error.details).success);

/**
 * Asks once for each company, so three sources of two companies cost two calls. Order and length
 * stay as given: a source that is missing from the fresh lists is returned as it was.
 */
async function reread(sources: readonly DataSource[]): Promise<DataSource[]> {
  const companyIds = [...new Set(sources.map(({ companyId }) => companyId))];
  const lists = await Promise.all(companyIds.map((companyId) => call('kaynak.liste', { companyId })));
  const fresh = new Map(lists.flat().map((source) => [source.id, source]));
  return sources.map((source) => fresh.get(source.id) ?? source);
}

/** Tests that each source connects and can't write; it begins by itself when none was tested yet. */
export function NetworkStep({
  sources,
  meta,
  target,
  tests,
  network,
  onTests,
  onNetwork,
  onSourcesChange,
}: Props) {
  const job = useKaynakJob();
  const cache = useQueryClient();
  const [running, setRunning] = useState(false);
  // Set before the run's first await and never reset, so the renders that a run causes don't start
  // another one from the effect below.
  const started = useRef(false);

  async function testAll() {
    const found: SourceTests = {};
    // The next source waits until this one's job has ended, which is what lets a failure here
    // spare the rest.
    for (const { id, companyId } of sources)
      try {
        const result = await job.run('kurulum-test', (jobId) =>
          call('kaynak.test', { companyId, sourceId: id, jobId }),
        );
        found[id] = { result, error: null };
      } catch (error) {
        // Stored before the break, so the source that ended the run shows its error. If the second
        // of three can't be reached, `found` has two entries and the third reads as not tested.
        found[id] = { result: null, error: errorMessage(error) };
        if (endsTheRun(error)) break;
      }
    // Reached after a break too, so the network is also measured when the server didn't answer.
    // The address is the host, a backslash and the instance name, with nothing after the backslash
    // when the instance is null.
    onNetwork(await call('kaynak.agDenetimi', { instance: `${target.host}\\${target.instance ?? ''}` }));
    // The reread has to follow the tests: the copies in `sources` still carry the status from
    // before them.
    onSourcesChange(await reread(sources));
    onTests(found);
    // reread hands its lists to the host alone, so the query cache has to be told separately that
    // its own lists are out of date.
    await markStale(cache, ['kaynak.liste']);
  }
  function run() {
    started.current = true;
    setRunning(true);
    // testAll keeps the failures of single sources to itself; this catch is for what fails outside
    // them, such as the network measurement or the reread.
    goingOnWhenLocked(testAll)
      .catch(notifyError)
      .finally(() => setRunning(false));
  }
  // Without a dependency list this is checked after each render; the ref and a filled `tests` hold
  // it back. Coming back to the step with earlier results starts nothing.
  useEffect(() => {
    if (!started.current && !Object.keys(tests).length) run();
  });

  // Having connected isn't enough to count. With one read-only source, one that may write and one
  // that failed, the card says 1 / 3.
  const passed = sources.filter(({ id }) => tests[id]?.result?.readOnly).length;
  // A source that connected but may write has a result and a null `error`, so it doesn't open the
  // remote diagnosis below.
  const firstError = Object.values(tests).find(({ error }) => error)?.error;
  return (
    <Card
      title="Bağlantı testi"
      description={`${passed} / ${sources.length} kaynak salt okunur doğrulandı.`}
      actions={
        <ActionButton permission="create" variant="outline" disabled={running} onClick={run}>
          Bağlantıyı test et
        </ActionButton>
      }
    >
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Bağlantı test ediliyor" />
      <ul aria-label="Kaynak testleri" className="max-h-72 divide-y overflow-y-auto">
        {sources.map(({ id, name }) => (
          <TestLine
            key={id}
            title={[meta[id]?.firm ?? name, meta[id]?.year].filter(Boolean).join(' · ')}
            test={tests[id]}
          />
        ))}
      </ul>
      {target.mode === 'uzak' && firstError && (
        <RemoteDiagnosisPanel target={target} autoRun loginResult={<p>{firstError}</p>} />
      )}
      {network?.some((check) => check.passed !== null) ? (
        <ul aria-label="Ağ hazırlığı" className="divide-y border-t">
          {network.map((check) => (
            <CheckLine key={check.code} check={check} />
          ))}
        </ul>
      ) : (
        network && <p className="text-muted text-sm">Ağ hazırlığı ölçülmedi. {network[0]?.detail}</p>
      )}
      {(firstError || network?.some((check) => check.passed === false)) && (
        <Ayrinti baslik="Sunucuyu ağa hazırlayan betik">
          <PreparedScript kind="powershell" {...scriptServerOf(target, sources)} />
        </Ayrinti>
      )}
    </Card>
  );
}

/**
 * A result that isn't readOnly means the source was reached but refused, and its own message is
 * shown. Without a result the stored error text takes that place.
 */
function TestLine({ title, test }: { title: string; test: SourceTests[string] | undefined }) {
  if (!test) return <ResultLine title={title} status="Test edilmedi" tone="muted" />;
  const { result, error } = test;
  if (result?.readOnly) return <ResultLine title={title} status="Salt okunur doğrulandı" tone="success" />;
  return (
    <ResultLine title={title} status={result ? 'Reddedildi' : 'Bağlanılamadı'} tone="danger">
      {result?.message ?? error}
    </ResultLine>
  );
}
