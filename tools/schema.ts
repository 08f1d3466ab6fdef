// Prints the schema that the program creates, as SQL.
import { initialStepSql, STATEMENT_BREAKPOINT } from '#main/db/schema/initial-step.ts';

console.log(initialStepSql().replaceAll(STATEMENT_BREAKPOINT, ''));
