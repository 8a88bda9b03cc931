import type { FastifyReply } from "fastify";

const style = `
*{box-sizing:border-box}
body{margin:0;padding:32px 16px;background:#eef3f4;color:#1d2b30;font:16px/1.5 system-ui,-apple-system,"Segoe UI",Roboto,sans-serif}
main{max-width:720px;margin:auto}h1{font-size:24px;margin:0 0 6px}h2{font-size:16px;margin:0}
p{margin:6px 0;overflow-wrap:anywhere;white-space:pre-line}small,.about{color:#52646a}
article,li{margin:14px 0;padding:16px 18px;border-radius:12px;background:#fff}
ul{list-style:none;margin:0;padding:0}li{display:flex;justify-content:space-between;gap:16px;flex-wrap:wrap}
a{color:#0f6478;font-weight:600}`;

/** A plain page for those who try the product on their own machine. */
export function sendPage(reply: FastifyReply, title: string, about: string, content: string) {
  return reply
    .type("text/html; charset=utf-8")
    .header("Cache-Control", "no-store")
    .header(
      "Content-Security-Policy",
      "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'",
    )
    .send(`<!doctype html><html lang="en"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>${title}</title><style>${style}</style></head>
<body><main><h1>${title}</h1><p class="about">${about}</p>${content}</main></body></html>`);
}
