import { price } from '../../../src/utils/money'
import { escaped } from '../../kernel/markup'
import type { Doc } from '../../kernel/store'

const style = `body{max-width:640px;margin:0 auto;padding:0 0 88px;background:#f5f6fa;color:#1f2329;font:16px/1.6 -apple-system,'PingFang SC','Microsoft YaHei',sans-serif}
img{display:block;width:100%;margin:0 0 4px;background:#eef0f3}
main{margin:12px;padding:14px 16px;border-radius:10px;background:#fff}
h1{margin:0;font-size:20px}
strong{color:#c25400;font-size:20px}
p{margin:6px 0 0;overflow-wrap:anywhere}
span{color:#646a73}
a{position:fixed;inset:auto 0 0;padding:16px;background:#0573c8;color:#fff;text-align:center;text-decoration:none}`

/** The public page of a room, with the member to call. */
export function listing(room: Doc, who: { name: string; phone: string }): string {
  const lines = [
    ['位置', room.address],
    ['类型', room.fkDictName],
    ['面积', room.houseSize && `${room.houseSize}㎡`],
    ['朝向', room.orientation],
    ['装修', room.decorationDesc],
    ['付款方式', room.payType],
    ['特色', room.feature],
  ].filter(([, value]) => value)
  const [first = '', ...others] = String(room.topImg ?? '')
    .split(',')
    .filter(Boolean)
    .map((path) => `<img src="../../${escaped(path)}" alt="房源图片">`)
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escaped(room.houseName)}</title>
<style>${style}</style>
${first}
<main>
<h1>${escaped(room.houseName)}</h1>
${Number(room.refPrice) ? `<strong>${price(room.refPrice)}</strong> /月` : ''}
${lines.map(([name, value]) => `<p><span>${name}：</span>${escaped(value)}</p>`).join('\n')}
</main>
${others.join('\n')}
<a href="tel:${escaped(who.phone)}">联系${escaped(who.name)} ${escaped(who.phone)}</a>
</html>`
}
