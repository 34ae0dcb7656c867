/*
 * Drives the paged list through its ref as a screen would, then checks the helpers for footer, row
 * layout and title directly.
 */
import {act, createRef} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {Text} from '../../../shell/widgets';
import {titleOf} from './DeviceRow';
import {PageList, type PageListHandle} from './PageList';
import {fixedLayout, footerFor} from './paging';

it('asks for a page once, and again when a failed one is tapped', async () => {
  const page = await drawing();
  const list = createRef<PageListHandle<string>>();
  const onEndReached = vi.fn();
  await page.draw(
    <PageList
      ref={list}
      renderItem={({item}) => <Text>{item}</Text>}
      onEndReached={onEndReached}
      extraData={['last']}
    />,
  );
  // `extraData` stands behind the rows that were set, and `getAllData` counts it in.
  await act(async () => list.current?.setData(['first'], {}));
  expect(list.current?.getAllData()).toEqual(['first', 'last']);

  await act(async () => list.current?.loadedFail());
  await page.press('加载失败,点击重新加载');
  // Once in all: the failure itself asks for nothing, only the tap does.
  expect(onEndReached).toHaveBeenCalledOnce();
  expect(page.text()).toContain('正在加载...');

  await act(async () => list.current?.setData(['first', 'second'], {allLoaded: true}));
  expect(page.text()).toContain('已经到底了');
});

// Waiting shows a footer only when there are rows above it.
it.each([
  ['waiting', true, 0, undefined],
  ['waiting', true, 1, 'waiting'],
  ['allLoaded', false, 1, undefined],
  ['firstLoad', true, 1, undefined],
] as const)('footer while %s, paging %s, with %i rows', (status, isLoadMore, count, footer) => {
  expect(footerFor(status, isLoadMore, count)).toBe(footer);
});

// Ten rows of 73 and 30 more make 760.
it('finds a row of fixed height without measuring', () => {
  expect(fixedLayout(10, false).offset).toBe(10 * 73 + 30);
});

// Each of these characters counts as two Latin letters, so 15 fill the 30 allowed, and the dots
// come on top.
it('cuts a long name to its room', () => {
  expect(titleOf({c_client_config: {name: '灯'.repeat(20)} as never})).toBe(`${'灯'.repeat(15)}...`);
  expect(titleOf({})).toBe('');
});
