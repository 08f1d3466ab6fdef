export * from './collection-promises.ts';
export * from './customers.ts';
export * from './promissory-notes.ts';
export * from './reconciliation-letters.ts';
