/*
 * Adapts one shared connection record to the reader step and the network step. Each component
 * takes the fields its step shows and turns the step's callbacks into partial changes for
 * `change`; neither keeps state of its own. Without a target both return null.
 */
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import { NetworkStep } from '../okuyucu/network-step.tsx';
import { ReaderStep } from '../okuyucu/reader-step.tsx';
import type { ChangeConnection, Connection } from './connection.ts';

interface Props {
  connection: Connection;
  change: ChangeConnection;
}

/**
 * Sources handed back by the step replace the former ones and empty `tests`, so no earlier result
 * counts for them. Skipping changes the status alone.
 */
export const ConnectionReader = ({
  program,
  connection: { target, sources, meta, readerStatus, readerMessage },
  change,
}: Props & { program: AccountingProgram }) =>
  target && (
    <ReaderStep
      {...{ program, sources, meta, target }}
      status={readerStatus}
      message={readerMessage}
      onReady={(ready, message) =>
        change({ sources: ready, readerStatus: 'hazir', readerMessage: message, tests: {} })
      }
      onSkip={() => change({ readerStatus: 'atlandi' })}
    />
  );

export const ConnectionTests = ({ connection: { target, sources, meta, tests, network }, change }: Props) =>
  target && (
    <NetworkStep
      {...{ sources, meta, target, tests, network }}
      onTests={(next) => change({ tests: next })}
      onNetwork={(next) => change({ network: next })}
      onSourcesChange={(next) => change({ sources: next })}
    />
  );
