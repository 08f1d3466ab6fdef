import type { OperationName } from '#shared/contracts/registry.ts';

export type Namespace = OperationName extends `${infer Space}.${string}` ? Space : never;

/** One operation, or all of a namespace. */
export type Operations = OperationName | Namespace;

/** For a write, or for all writes of a namespace: the reads of other namespaces that it makes stale. */
export type StaleRules = Readonly<Partial<Record<Operations, readonly Operations[]>>>;
