export { useCompanyScope as useTesvikScope } from '#renderer/app/context/company-scope.ts';
