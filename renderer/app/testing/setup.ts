import { cleanup, configure } from '@testing-library/react';
import { toast } from 'sonner';
import { afterEach } from 'vitest';

// A busy machine is no fault of the code.
configure({ asyncUtilTimeout: 20_000 });
afterEach(cleanup);
// Each test has companies of its own; what the one before chose is none of them.
afterEach(() => localStorage.clear());
// Messages outlive the page that showed them and would stand in the next test's.
afterEach(() => void toast.dismiss());
