import { buildApplication } from './build';

await buildApplication();
