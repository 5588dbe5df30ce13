// Empty, because the browser keeps a worker's first script for good. The runtime runs functions.js in here.
