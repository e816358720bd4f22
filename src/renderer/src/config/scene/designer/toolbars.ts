/** Zoom, alignment, preview data and snapping. */
export const toolbars = {
  zoom: {
    label: '缩放',
    zoomOut: '缩小',
    zoomIn: '放大',
    fitWindow: '适应窗口',
    actualSize: '实际大小',
    actualSizeHint: '按标准屏幕换算，实际大小请以打印测试页为准',
    percent: (percent: number) => `${percent}%`,
  },

  alignment: {
    toolbar: '对齐工具',
    actions: {
      left: '元素左对齐',
      hcenter: '元素水平居中对齐',
      right: '元素右对齐',
      top: '元素顶对齐',
      vcenter: '元素垂直居中对齐',
      bottom: '元素底对齐',
      horizontal: '水平等间距',
      vertical: '垂直等间距',
    },
  },

  textAlign: {
    toolbar: '文字对齐',
    actions: { left: '文字左对齐', center: '文字居中对齐', right: '文字右对齐' },
    shortcut: (key: string) => `Ctrl+Shift+${key}`,
  },

  realData: {
    label: '预览数据',
    placeholder: '占位符',
    real: '真实数据',
    noRows: '表格里还没有数据行',
    row: (row: number) => `预览第 ${row} 行`,
  },

  snap: {
    toggle: '吸附',
    toggleHint: '拖动与缩放时自动对齐画布中线、边缘、安全边距与其他元素',
    on: '吸附：开',
    off: '吸附：关',
    hit: (target: string) => `吸附：${target}`,
    targets: {
      canvasCenter: '画布中线',
      canvasEdge: '画布边缘',
      safeMargin: '安全边距',
      element: '元素',
    },
  },
}
