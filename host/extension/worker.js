// Empty, because the browser caches a worker's first script permanently. The runtime evaluates functions.js in here.
