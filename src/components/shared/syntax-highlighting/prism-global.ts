// The grammars look for their kit in a global variable, which the kit sets only where there is a
// `global`; and without this switch it would answer the worker's messages itself.
Object.assign(globalThis, { global: globalThis, Prism: { disableWorkerMessageHandler: true } });
