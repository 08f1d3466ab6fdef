// Every table of the program: one line for each file, in alphabetical order.
export * from './tables/companies.ts';
export * from './tables/history.ts';
export * from './tables/periods.ts';
export * from './tables/sign-in.ts';
export * from './tables/users.ts';
