// Every table of the program: one line for each file, in alphabetical order.
export * from './tables/alerts.ts';
export * from './tables/audit-log.ts';
export * from './tables/companies.ts';
export * from './tables/company-profile.ts';
export * from './tables/derivation.ts';
export * from './tables/history.ts';
export * from './tables/imports.ts';
export * from './tables/jobs-log.ts';
export * from './tables/notification-preferences.ts';
export * from './tables/periods.ts';
export * from './tables/rates.ts';
export * from './tables/settings.ts';
export * from './tables/sign-in.ts';
export * from './tables/sources.ts';
export * from './tables/uploaded-files.ts';
export * from './tables/users.ts';
