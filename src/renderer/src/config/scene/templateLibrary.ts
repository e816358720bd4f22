export const templateLibrary = {
  title: '合规模板库',
  intro: '常见的吊牌版式，点一张插入当前工程，再按自己的表格改绑定的列。',
  preparing: '合规模板库暂时还没有模板。',
  size: (widthMm: number, heightMm: number) => `${widthMm} × ${heightMm} mm`,
  insert: '插入当前工程',
  thumbnailFailed: '缩略图画不出来，插入后在设计器里查看',
  disclaimer: '吊牌标识内容的准确性与合规性由使用方负责',
  close: '关闭',
}
