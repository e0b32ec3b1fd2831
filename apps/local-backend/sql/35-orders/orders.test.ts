import { describe, expect, it } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';
import { openSampleTab, sampleLine, saveLines } from '../../testing/sampleTab';

async function restaurantWithTab() {
  const restaurant = await createRestaurant({ only: [] });
  const register = await openRegister(restaurant);
  const tab = await openSampleTab(restaurant, register);
  type Caller = Pick<typeof restaurant, 'rpc'>;

  const claim = ({ rpc }: Caller, { renewOnly = false, id = tab.id } = {}) =>
    rpc('claim_pos_tab_edit', { p_tab_id: id, p_renew_only: renewOnly });
  const fire = ({ rpc }: Caller, inMinutes?: number) =>
    rpc<{ state: string; fire_at: string }>('schedule_pos_ticket_fire', {
      p_tab_id: tab.id,
      p_staff_id: tab.staffId,
      p_is_test: false,
      p_course: 'Mains',
      p_rush: false,
      p_print: false,
      p_fire_at: inMinutes ? new Date(Date.now() + inMinutes * 60_000).toISOString() : null,
      p_device_key: 'till',
      p_print_snapshot: null,
    });
  const voidTab = () =>
    restaurant.rpc('void_pos_draft_tab', {
      p_restaurant_id: restaurant.restaurantId,
      p_tab_id: tab.id,
      p_staff_id: tab.staffId,
    });
  const orderCount = () =>
    restaurant.sql.value('select count(*)::int from orders where pos_tab_id = $1', [tab.id]);
  return { restaurant, other: restaurant.anotherDevice(), register, tab, claim, fire, voidTab, orderCount };
}

describe('drafts', () => {
  it('read back exactly as they were saved', async () => {
    const { restaurant, tab } = await restaurantWithTab();
    const items = [
      sampleLine('Wine', 900, 2),
      { ...sampleLine('Bread', 300), note: ' warm ', expedited: true },
    ];
    const campaignState = { manual: null, deliveryFeeRemoved: false, promotionCode: 'WELCOME5' };
    const discount = { mode: 'amount', value: 0, amountMinor: 0, excludeModifiers: false, campaignState };
    await saveLines(restaurant, tab, items, {
      p_discount: discount,
      p_note: 'Hi ',
      p_delivery_fee_removed: true,
    });
    expect(await restaurant.rpc('get_pos_tab_draft', { p_tab_id: tab.id })).toEqual({
      kind: 'quick',
      fulfillmentType: 'to_go',
      deliveryDetails: null,
      note: 'Hi ',
      items,
      discount,
      deliveryFeeRemoved: true,
      serviceChargeRemoved: false,
    });
  });

  it('are refused when they do not add up, are leased elsewhere, or their tab has gone', async () => {
    const { restaurant, other, tab, claim, voidTab } = await restaurantWithTab();
    const save = (overrides?: object) => saveLines(restaurant, tab, [sampleLine('Wine', 900)], overrides);
    await expect(save({ p_subtotal_amount: 1 })).rejects.toThrow('do not add up');
    await claim(other);
    await expect(save()).rejects.toThrow('active on another device');
    await voidTab();
    await expect(save()).rejects.toThrow('no longer open');
  });

  it('come to their new total as soon as a delivery becomes a pickup', async () => {
    const { restaurant, register } = await restaurantWithTab();
    const { restaurantId: p_restaurant_id, rpc } = restaurant;
    const guest = { phone: '+447700900123', name: 'Ada', address: '1 Mill Lane', instructions: '' };
    const tab = await openSampleTab(restaurant, register, [], {
      p_fulfillment_type: 'delivery',
      p_delivery_details: { ...guest, deliveryFeeMinor: 250 },
    });
    await saveLines(restaurant, tab, [sampleLine('Wine', 900)], { p_total_amount: 1150 });
    const change = {
      p_restaurant_id,
      p_tab_id: tab.id,
      p_fulfillment_type: 'pickup',
      p_delivery_details: guest,
    };
    expect(await rpc('change_pos_tab_order_type', change)).toMatchObject({ total_amount: 900 });
  });

  it('teach the restaurant its customers, and a pickup does not unlearn an address', async () => {
    const { restaurant, register } = await restaurantWithTab();
    const phone = '+447700900123';
    const order = (type: string, details: object) =>
      openSampleTab(restaurant, register, [], {
        p_fulfillment_type: type,
        p_delivery_details: { phone, ...details },
      });
    await order('delivery', {
      name: 'Ada',
      address: '1 Mill Lane',
      instructions: 'Ring',
      deliveryFeeMinor: 250,
    });
    await order('pickup', { name: '', address: '', instructions: '' });
    expect(
      await restaurant.rpc('lookup_pos_delivery_customer', {
        p_restaurant_id: restaurant.restaurantId,
        p_phone: phone,
      }),
    ).toMatchObject({
      name: 'Ada',
      address: '1 Mill Lane',
      deliveryFeeMinor: 250,
      customerStatus: 'returning',
    });
  });
});

describe('a lease', () => {
  it('goes to one of the devices that ask together', async () => {
    const { restaurant, claim } = await restaurantWithTab();
    const answers = await Promise.all([1, 2, 3, 4].map(() => claim(restaurant.anotherDevice())));
    expect(answers.filter(Boolean)).toHaveLength(1);
  });

  it('lapses after a minute, is not renewed once free, and is dropped by the next claim', async () => {
    const { restaurant, other, register, claim } = await restaurantWithTab();
    await claim(restaurant);
    await restaurant.advanceClock(45_000);
    expect(await claim(other)).toBe(false);
    await restaurant.advanceClock(16_000);
    expect(await claim(restaurant, { renewOnly: true })).toBe(false);

    expect(await claim(other)).toBe(true);
    await claim(other, { id: (await openSampleTab(restaurant, register)).id });
    expect(await claim(restaurant)).toBe(true);
  });

  it('stays with a device that is refused another tab', async () => {
    const { restaurant, other, register, claim } = await restaurantWithTab();
    const { id } = await openSampleTab(restaurant, register);
    await claim(restaurant);
    await claim(other, { id });
    expect([await claim(restaurant, { id }), await claim(other)]).toEqual([false, false]);
  });
});

describe('the day’s drafts', () => {
  it('begin with the one that the device held last, until another device has it', async () => {
    const { restaurant, other, register, tab, claim } = await restaurantWithTab();
    const first = async () => {
      const at = { p_restaurant_id: restaurant.restaurantId };
      return (await restaurant.rpc<{ id: string }[]>('get_active_day_pos_drafts', at))[0]!.id;
    };
    await claim(restaurant);
    const newer = await openSampleTab(restaurant, register);
    await restaurant.advanceClock(61_000);
    expect(await first()).toBe(tab.id);
    await claim(other);
    expect(await first()).toBe(newer.id);
  });
});

describe('a fire', () => {
  it('makes one order however often it is asked for, and leaves only its own device able to ask again', async () => {
    const { restaurant, other, claim, fire, orderCount } = await restaurantWithTab();
    await claim(restaurant);
    const answers = await Promise.all([fire(restaurant), fire(restaurant), fire(restaurant)]);
    expect(answers).toEqual(Array(3).fill({ state: 'fired', fire_at: answers[0].fire_at }));
    expect(await orderCount()).toBe(1);
    expect([await claim(restaurant, { renewOnly: true }), await claim(other)]).toEqual([true, false]);
  });

  it('keeps its first time and its lines while it waits, and can be brought forward', async () => {
    const { restaurant, tab, fire, orderCount } = await restaurantWithTab();
    const first = await fire(restaurant, 30);
    expect(await fire(restaurant, 31)).toEqual(first);
    await expect(saveLines(restaurant, tab, [sampleLine('Wine', 900)])).rejects.toThrow('scheduled to fire');
    expect(await orderCount()).toBe(0);
    expect(await fire(restaurant)).toMatchObject({ state: 'fired' });
  });

  it('is cancelled with its tab', async () => {
    const { restaurant, fire, voidTab, orderCount } = await restaurantWithTab();
    await fire(restaurant, 30);
    await voidTab();
    expect(await fire(restaurant)).toEqual({ state: 'unavailable' });
    expect(await orderCount()).toBe(0);
  });
});
