import type { ProcedureContract } from './define.ts';

/** Contracts without a handler so far. Each moves to the registry with the service that binds it. */
export const upcomingContracts: readonly ProcedureContract[] = [];
