import type { Chance } from './chance.ts'

const surnames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡林郭何高罗郑梁谢宋唐许邓韩冯曹彭曾肖田董潘袁蔡蒋余']
const given = [
  ...['建国', '志强', '海燕', '晓东', '文博', '雪梅', '国庆', '丽华', '俊杰', '思远', '春生', '玉兰', '明辉'],
  ...['佳怡', '振华', '秀英', '宏伟', '婷婷', '永康', '雨欣', '德胜', '静怡', '卫东', '慧敏', '立新', '晨曦'],
  ...['涛', '敏', '磊', '娟', '鹏', '霞', '军', '倩', '斌', '莉', '峰', '颖', '波', '琳', '超', '洁'],
]

/** Returns a function that creates people with unique names. Each `series` has its own mobile numbers. */
export function people(chance: Chance, series: number, taken: string[] = []) {
  const names = new Set(taken)
  return () => {
    let name = ''
    do name = chance.pick(surnames) + chance.pick(given)
    while (names.has(name))
    names.add(name)
    return { name, mobile: `13800${series}${String(names.size).padStart(5, '0')}` }
  }
}
