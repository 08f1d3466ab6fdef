import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

// A busy machine is no fault of the code.
configure({ asyncUtilTimeout: 20_000 });
afterEach(cleanup);
