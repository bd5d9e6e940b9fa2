import type { Endpoint } from '../reply';

/** Help > Documentation leads here while the service stands in for the documentation site. */
export const home: Endpoint = () => ({
  'GET /': () => ({
    status: 200,
    type: 'text/html',
    body: '<!doctype html><title>Development service</title><p>The development service is running.',
  }),
});
