const target = `http://127.0.0.1:${process.env.SERVICE_PORT}`;
export default { '/api': { target }, '/files': { target } };
